/*
 * Shows the version, the system facts and some outside links in a dialog that opens on an event
 * from the window. The listener component is mounted all the time, but the dialog itself is
 * mounted only while open, so its version and device queries are used only then. Rows and copy
 * buttons take values that may still be missing: the row shows a dash and the button is disabled.
 * A further button opens the shortcut legend in a dialog of its own.
 */
import { Button, Group, Image, Paper, Stack, Text } from "@mantine/core";
import { useClipboard } from "@mantine/hooks";
import { IconCheck, IconCopy, IconExternalLink, IconKeyboard } from "@tabler/icons-react";
import { type ReactNode, useEffect, useState } from "react";
import { edition, editionLinks, flavor } from "#ui/core/branding/edition.ts";
import { useVersion } from "#ui/core/branding/useVersion.ts";
import { bridge } from "#ui/core/bridge.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { ShortcutLegend } from "#ui/core/kit/page/KeyboardShortcutsMenu.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { deviceFacts } from "./store.ts";

/**
 * The addresses are picked once, when the module loads, by the edition flavor. The labels stay
 * untranslated here because they also serve as React keys; they are translated when drawn.
 */
const links = [
  { label: "Contact Support", address: editionLinks[flavor].support },
  { label: "Privacy Policy", address: editionLinks[flavor].privacy },
];

/**
 * Keeps the first 12 and the last 8 characters around three dots, which makes 23 in all. That is
 * why the limit is 23: an id of 36 characters shrinks to 23, while one of 23 or fewer is shown
 * whole, as cutting it would save nothing.
 */
const shortId = (id: string) => (id.length > 23 ? `${id.slice(0, 12)}...${id.slice(-8)}` : id);

const openKeyboardShortcuts = () =>
  openDialog((close) => (
    <Dialog title="Keyboard Shortcuts" onClose={() => close()}>
      <ShortcutLegend />
    </Dialog>
  ));

/**
 * Copies the value it is given, not the text beside it, so the device ID is copied whole although
 * its row shows it shortened.
 */
function CopyButton({ label, value }: { label: string; value?: string | null }) {
  // `copied` falls back to false after 1200 ms, and the label and icon return with it.
  const { copied, copy } = useClipboard({ timeout: 1200 });
  return (
    <IconButton
      label={copied ? "Copied" : label}
      icon={copied ? IconCheck : IconCopy}
      color="brand"
      disabled={!value}
      onClick={() => copy(value)}
    />
  );
}

/**
 * The label is translated here, so callers pass the plain English text. An empty string counts as
 * missing, just like null, and gives a dash.
 */
function Fact({ label, value, children }: { label: string; value?: string | null; children?: ReactNode }) {
  return (
    <Group gap="xs" mih={32} wrap="nowrap">
      <Text c="dimmed" w={100} flex="none">
        {translate(label)}
      </Text>
      <Text fw={500}>{value || "-"}</Text>
      {children}
    </Group>
  );
}

function AboutDialog({ onClose }: { onClose(): void }) {
  const version = useVersion();
  // There is no data until the first read has finished. The empty object keeps the destructuring
  // from throwing, and the rows show dashes meanwhile.
  const { osName, osVersion, deviceId } = useQuery(deviceFacts).data ?? {};
  return (
    <Dialog title="About" size={500} onClose={onClose}>
      <Stack>
        <Group gap="lg">
          <Paper withBorder p="md">
            <Image src={edition.logo} alt={translate("App icon")} w={64} />
          </Paper>
          <div>
            <Text c="dimmed">{translate("Version")}</Text>
            <Group gap="xs">
              <Text fz={24} fw={700}>
                {version || "-"}
              </Text>
              <CopyButton label="Copy version" value={version} />
            </Group>
            <Text size="xs" c="dimmed">
              {translate("Installed application version")}
            </Text>
          </div>
        </Group>
        <Paper withBorder px="md" py="xs">
          <Fact label="OS" value={osName} />
          <Fact label="OS Version" value={osVersion} />
          <Fact label="Device ID" value={deviceId && shortId(deviceId)}>
            <CopyButton label="Copy device ID" value={deviceId} />
          </Fact>
        </Paper>
        <Group justify="center" gap={0}>
          {links.map(({ label, address }) => (
            <Button
              key={label}
              variant="subtle"
              size="xs"
              px="xs"
              rightSection={<IconExternalLink size={14} />}
              onClick={() => bridge.ele.openExternalLink(address)}
            >
              {translate(label)}
            </Button>
          ))}
          <Button
            variant="subtle"
            size="xs"
            px="xs"
            rightSection={<IconKeyboard size={14} />}
            onClick={openKeyboardShortcuts}
          >
            {translate("Keyboard Shortcuts")}
          </Button>
        </Group>
      </Stack>
    </Dialog>
  );
}

/** Opens the dialog when the window's Help menu asks for it. */
export function About() {
  const [isAbout, setIsAbout] = useState(false);
  // The empty dependency list registers the listener once per mount, and what the bridge returns
  // serves as the cleanup.
  useEffect(() => bridge.ele.onAboutEvent(() => setIsAbout(true)), []);
  return isAbout && <AboutDialog onClose={() => setIsAbout(false)} />;
}
