/*
 * Keeps a page's content mounted while the server is away, but inert under a blurred cover with a
 * retry button. The online status alone decides whether the cover shows, so a retry doesn't remove
 * it directly.
 */
import { Button, Overlay } from "@mantine/core";
import { IconRefresh, IconWifiOff } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { serverAwayMessage } from "#shared/errors.ts";
import { translate } from "#ui/i18n/index.ts";
import { checkOnline, useOnlineStatus } from "../../server/online.ts";
import { EmptyState } from "../states.tsx";
import { useBusy } from "../useBusy.ts";

/** Wraps the content of a page that works only against the server, and covers it while the server cannot be reached. */
export function OfflineOverlay({ onReconnect, children }: { onReconnect?(): unknown; children: ReactNode }) {
  const isOnline = useOnlineStatus();
  const { busy, run } = useBusy();
  // The owner's reload runs only if the check finds the server. Its promise is awaited within the
  // same run, so the button's busy state can span both steps.
  const retry = () => run(async () => (await checkOnline()) && onReconnect?.());
  return (
    <>
      <div inert={!isOnline} style={{ display: "contents" }}>
        {children}
      </div>
      {!isOnline && (
        <Overlay center color="#fff" backgroundOpacity={0.6} blur={7} zIndex={100}>
          <EmptyState icon={IconWifiOff} message={serverAwayMessage}>
            <Button variant="outline" leftSection={<IconRefresh size={16} />} loading={busy} onClick={retry}>
              {translate("Refresh")}
            </Button>
          </EmptyState>
        </Overlay>
      )}
    </>
  );
}
