import { Group, Stack, Text } from "@mantine/core";
import type { ReactNode } from "react";
import type { Query } from "../../store/querySlice.ts";
import { type DetailTab, DetailTabs } from "../page/tabs.tsx";
import { FailedState } from "../states.tsx";
import { Dialog, type DialogProps } from "./Dialog.tsx";

interface RecordHeadingProps {
  title: ReactNode;
  /** Stands right after the title: the record's state. */
  badge?: ReactNode;
  /** The record's buttons, at the right end. */
  actions?: ReactNode;
}

export function RecordHeading({ title, badge, actions }: RecordHeadingProps) {
  return (
    <Group gap="sm" wrap="nowrap">
      <Text component="div" size="lg" fw={600} lineClamp={1}>
        {title}
      </Text>
      {badge}
      <Group gap="sm" wrap="nowrap" ml="auto" flex="none">
        {actions}
      </Group>
    </Group>
  );
}

/** A dialog with a record's state and buttons in its title bar. */
export function HeadedDialog({ title, badge, actions, ...dialog }: RecordHeadingProps & Omit<DialogProps, "title">) {
  return (
    <Dialog
      title={<RecordHeading title={title} badge={badge} actions={actions} />}
      styles={{ title: { flex: 1, minWidth: 0, marginRight: 12 } }}
      {...dialog}
    />
  );
}

interface RecordDialogProps extends RecordHeadingProps {
  summary?: ReactNode;
  tabs: DetailTab[];
  onClose(): void;
}

/** The large dialog in which a list opens one record: its summary above its tabs. */
export function RecordDialog({ summary, tabs, onClose, ...heading }: RecordDialogProps) {
  return (
    <HeadedDialog {...heading} size={1080} yOffset="3dvh" onClose={onClose}>
      {/* The focus starts here, so that a stray Enter presses none of the record's buttons. */}
      <Stack gap="sm" h="min(720px, 80dvh)" tabIndex={-1} data-autofocus style={{ outline: 0 }}>
        {summary}
        <DetailTabs tabs={tabs} />
      </Stack>
    </HeadedDialog>
  );
}

/** Stands in for a dialog whose record has not been read: nothing while that is under way, then why it failed. */
export function UnreadRecordDialog({
  title,
  query,
  onClose,
}: {
  title: string;
  query?: Query<unknown>;
  onClose(): void;
}) {
  return (
    query?.error && (
      <Dialog title={title} onClose={onClose}>
        <FailedState message={query.error} onRetry={query.refresh} />
      </Dialog>
    )
  );
}
