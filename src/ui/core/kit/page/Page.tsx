import { ActionIcon, Badge, Group, Loader, Stack, Title, Tooltip } from "@mantine/core";
import { IconArrowLeft, IconMenu2 } from "@tabler/icons-react";
import { memo, type ReactNode } from "react";
import { STARTING_MESSAGE } from "#shared/bridge/events.ts";
import { translate } from "#ui/i18n/index.ts";
import { useOnlineStatus } from "../../server/online.ts";
import { useAppDispatch, useAppSelector } from "../../store/hooks.ts";
import { changeToggleShow } from "../../store/sharedSlice.ts";
import { leadingOn } from "../fields/leadOn.ts";
import { onlyNames } from "../tips.ts";
import { Additions } from "./Additions.tsx";
import { BusinessBadge } from "./BusinessBadge.tsx";
import { KeyboardShortcutsMenu } from "./KeyboardShortcutsMenu.tsx";
import classes from "./Page.module.css";

interface PageProps {
  title: ReactNode;
  /** Shows a back arrow before the title. */
  onBack?(): void;
  /** Stands right after the title: a refresh control, a status. */
  beside?: ReactNode;
  /** The screen's own buttons, at the right end of the bar. */
  actions?: ReactNode;
  /** For a form in which Enter saves nothing: it leads to the next field. */
  leadsOn?: boolean;
  children: ReactNode;
}

function SyncChips() {
  const message = useAppSelector((state) => state.sharedSlice.realtimeConnectionMessage);
  const isOnline = useOnlineStatus();
  const isSyncing = useAppSelector((state) => state.sharedSlice.isSyncing);
  return (
    <>
      {message && (
        <Badge color="orange" fw={500}>
          {/* After a start without the server, the last word would otherwise stay "starting". */}
          {translate(isOnline || message !== STARTING_MESSAGE ? message : "Connecting to server…")}
        </Badge>
      )}
      {isSyncing && (
        <Badge fw={500} leftSection={<Loader size={10} />}>
          {translate("Syncing...")}
        </Badge>
      )}
    </>
  );
}

const PageHeader = memo(function PageHeader({
  title,
  onBack,
  beside,
  actions,
}: Omit<PageProps, "children" | "leadsOn">) {
  const dispatch = useAppDispatch();
  const isCollapsed = useAppSelector((state) => state.sharedSlice.isToggleShow);
  return (
    <Group component="header" className={classes.header} gap="sm" wrap="nowrap">
      <Tooltip {...onlyNames} label={translate("Toggle Sidebar")}>
        <ActionIcon aria-label={translate("Toggle Sidebar")} onClick={() => dispatch(changeToggleShow(!isCollapsed))}>
          <IconMenu2 size={18} />
        </ActionIcon>
      </Tooltip>
      {onBack && (
        <Tooltip {...onlyNames} label={translate("Back")}>
          <ActionIcon aria-label={translate("Back")} onClick={onBack}>
            <IconArrowLeft size={18} />
          </ActionIcon>
        </Tooltip>
      )}
      <Title order={1} fz="lg" lineClamp={1}>
        {typeof title === "string" ? translate(title) : title}
      </Title>
      <BusinessBadge />
      {beside}
      <Group gap="sm" ml="auto" wrap="nowrap" flex="none">
        <SyncChips />
        <Additions place="titleBar" />
        {actions}
        <KeyboardShortcutsMenu />
      </Group>
    </Group>
  );
});

/** A screen of the main layout: its title bar above a scrolling column, which a `DataTable` with `fill` stretches to. */
export function Page({ children, leadsOn, ...header }: PageProps) {
  return (
    <div className={classes.page}>
      <PageHeader {...header} />
      <Stack className={classes.body} gap="sm" {...(leadsOn && leadingOn)}>
        <Additions place="top" />
        {children}
      </Stack>
    </div>
  );
}
