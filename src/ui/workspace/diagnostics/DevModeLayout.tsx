/*
 * Frames a diagnostic page with a header that leads back to the root route, a side menu to the
 * sibling pages, and a main area for the title, the tools and the page itself. The title is
 * translated here, so pages pass the plain English text. The zero minimum sizes on the flex items
 * let them become smaller than their content; without them a long or wide table would push the
 * frame beyond the window.
 */
import { Divider, Flex, Group, Stack, Text, Title } from "@mantine/core";
import { IconArrowLeft } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { useNavigate } from "react-router";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { SideMenu } from "#ui/core/kit/page/SideMenu.tsx";
import { translate } from "#ui/i18n/index.ts";

/**
 * These paths repeat the `shared/...` routes of the workspace feature with a leading slash. A
 * route renamed there must be renamed here too, or its entry leads nowhere.
 */
const entries = [
  { label: "Sync Queue", to: "/shared/queue" },
  { label: "Error Logs", to: "/shared/logs" },
  { label: "Info Logs", to: "/shared/info" },
  { label: "Notifications", to: "/shared/notifications" },
];

/** The frame of the diagnostic pages. `tools` stand at the right of the title. */
export function DevModeLayout({ title, tools, children }: { title: string; tools?: ReactNode; children: ReactNode }) {
  const navigate = useNavigate();
  return (
    <Stack h="100%" gap={0} bg="white">
      <Group component="header" h={50} px="sm" flex="none">
        <ToolButton label="Back" icon={IconArrowLeft} onClick={() => navigate("/")} />
        <Text size="xl" fw={700}>
          {translate("Dev Mode")}
        </Text>
      </Group>
      <Divider />
      <Flex flex={1} mih={0}>
        <SideMenu label="Dev Mode" entries={entries} />
        <Divider orientation="vertical" />
        <Stack component="main" flex={1} miw={0} p="md" gap="sm" bg="var(--page-background)">
          <Group gap="sm" mih={36}>
            <Title order={1} fz="lg" mr="auto">
              {translate(title)}
            </Title>
            {tools}
          </Group>
          {children}
        </Stack>
      </Flex>
    </Stack>
  );
}
