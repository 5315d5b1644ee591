import { Box } from "@mantine/core";
import { IconUser } from "@tabler/icons-react";
import { defaultRangeExtractor, useVirtualizer } from "@tanstack/react-virtual";
import { useRef, useState } from "react";
import { without } from "#ui/core/kit/fields/edits.ts";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { AttendanceSessionCard, type NotesDraft } from "./AttendanceSessionCard.tsx";
import type { StaffDay } from "./sessions.ts";
import { updateNotes } from "./store.ts";

const CARD_HEIGHT = 180;

interface SessionLogProps {
  days: StaffDay[];
  /** Each card bears its person's name. */
  isNamed: boolean;
  onSaved(): Promise<unknown>;
}

/** The sessions of a day as cards. Only those in view are drawn, and the one whose notes are being edited. */
export function SessionLog({ days, isNamed, onSaved }: SessionLogProps) {
  const dispatch = useAppDispatch();
  const scroller = useRef<HTMLDivElement>(null);
  const [editor, setEditor] = useState<NotesDraft & { id: number }>();
  const log = days.flatMap(({ user, sessions }) => sessions.map((session) => ({ name: user.name, session })));
  const edited = log.flatMap(({ session }, index) => (session.id === editor?.id ? index : []));
  const cards = useVirtualizer({
    count: log.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => CARD_HEIGHT,
    rangeExtractor: (range) => [...new Set([...defaultRangeExtractor(range), ...edited])].sort((a, b) => a - b),
    gap: 10,
  });

  async function save() {
    if (!editor) return;
    const { id: attendance_id, type, notes } = editor;
    await dispatch(updateNotes({ attendance_id, type, notes })).unwrap();
    await onSaved();
    setEditor(without(editor));
  }

  if (log.length === 0) {
    const message = isNamed ? "No logs recorded for the selected date" : "No logs recorded for this day";
    return <EmptyState icon={IconUser} message={message} />;
  }
  return (
    <Box ref={scroller} flex={1} mih={0} style={{ overflowY: "auto" }}>
      <div style={{ position: "relative", height: cards.getTotalSize() }}>
        {cards.getVirtualItems().map(({ index, start }) => {
          const { name, session } = log[index] ?? {};
          if (!session) return null;
          return (
            <div
              key={session.id}
              ref={cards.measureElement}
              data-index={index}
              style={{ position: "absolute", top: start, width: "100%" }}
            >
              <AttendanceSessionCard
                heading={`${isNamed && name ? `${name} - ` : ""}${translate("Session")} ${index + 1}`}
                session={session}
                draft={editor?.id === session.id ? editor : undefined}
                onEdit={(draft) => setEditor(draft && { id: session.id, ...draft })}
                onSave={save}
              />
            </div>
          );
        })}
      </div>
    </Box>
  );
}
