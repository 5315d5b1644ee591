import { Stack } from "@mantine/core";
import type { ReactNode } from "react";
import { type DetailTab, DetailTabs } from "../page/tabs.tsx";
import { Dialog } from "./Dialog.tsx";

interface RecordDialogProps {
  title: ReactNode;
  summary?: ReactNode;
  tabs: DetailTab[];
  onClose(): void;
}

/** The large dialog in which a list opens one record: its summary above its tabs. */
export function RecordDialog({ title, summary, tabs, onClose }: RecordDialogProps) {
  return (
    <Dialog title={title} size={1080} yOffset="3dvh" onClose={onClose}>
      <Stack gap="sm" h="min(720px, 80dvh)">
        {summary}
        <DetailTabs tabs={tabs} />
      </Stack>
    </Dialog>
  );
}
