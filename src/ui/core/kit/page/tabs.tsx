import { Group, Stack, Tabs } from "@mantine/core";
import type { Icon } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { translate } from "#ui/i18n/index.ts";
import { useMayOpen } from "../../routing/useMayOpen.ts";
import { OnShow } from "../../store/querySlice.ts";

interface Tab {
  title: string;
  icon?: Icon;
}

const iconOf = ({ icon: TabIcon }: Tab) => TabIcon && <TabIcon size={16} stroke={1.7} />;

interface RouteTabsProps {
  tabs: (Tab & { to: string })[];
  action?: ReactNode;
  /** What the next tab finds in its location. */
  state?: unknown;
}

/** A strip of tabs that are routes of their own. A tab that the user may not open is left out. */
export function RouteTabsHeader({ tabs, action, state }: RouteTabsProps) {
  const navigate = useNavigate();
  const mayOpen = useMayOpen();
  const { pathname } = useLocation();
  const active = tabs.find(({ to }) => to === pathname) ?? tabs.find(({ to }) => pathname.startsWith(`${to}/`));
  return (
    <Group gap="sm" wrap="nowrap" align="flex-end" mt={-6}>
      <Tabs
        flex={1}
        value={active?.to ?? null}
        onChange={(to) => to && navigate(to, { state })}
        activateTabWithKeyboard={false}
      >
        <Tabs.List>
          {tabs
            .filter(({ to }) => mayOpen(to))
            .map((tab) => (
              <Tabs.Tab key={tab.to} value={tab.to} leftSection={iconOf(tab)} px="sm" fw={500}>
                {translate(tab.title)}
              </Tabs.Tab>
            ))}
        </Tabs.List>
      </Tabs>
      {action}
    </Group>
  );
}

export interface DetailTab extends Tab {
  key: string;
  component: ReactNode;
  /** It keeps what is typed there, such as a note, while another tab is open. */
  keepMounted?: boolean;
  /** Disables the tab and says why. */
  disabledReason?: string;
}

interface DetailTabsProps {
  tabs: DetailTab[];
  /** The tab shown first. */
  activeKey?: string;
  onTabChange?(key: string): void;
}

/** The tabs of a record's details. Each reads its data whenever it is opened. */
export function DetailTabs({ tabs, activeKey, onTabChange }: DetailTabsProps) {
  const firstKey = activeKey ?? tabs[0]?.key;
  const [opened, setOpened] = useState([firstKey]);
  const column = { display: "flex", flexDirection: "column", flex: 1, minHeight: 0 } as const;
  return (
    <Tabs
      defaultValue={firstKey}
      onChange={(key) => {
        if (!key) return;
        setOpened([...opened, key]);
        onTabChange?.(key);
      }}
      keepMounted={false}
      // By default a hidden tab loses its effects, and with them the guard of what is typed there.
      keepMountedMode="display-none"
      style={column}
    >
      <Tabs.List>
        {tabs.map((tab) => (
          <Tabs.Tab
            key={tab.key}
            value={tab.key}
            leftSection={iconOf(tab)}
            disabled={tab.disabledReason !== undefined}
            title={tab.disabledReason && translate(tab.disabledReason)}
            px="sm"
            fw={500}
          >
            {translate(tab.title)}
          </Tabs.Tab>
        ))}
      </Tabs.List>
      {tabs.map(({ key, component, keepMounted }) => (
        <Tabs.Panel
          key={key}
          value={key}
          keepMounted={keepMounted && opened.includes(key)}
          style={{ flex: 1, minHeight: 0, overflow: "auto" }}
        >
          <OnShow value={key === opened.at(-1)}>
            <Stack gap="sm" pt="sm" h="100%">
              {component}
            </Stack>
          </OnShow>
        </Tabs.Panel>
      ))}
    </Tabs>
  );
}
