/*
 * Shows a list of attendance sessions as a scrolling column of cards of which only some exist in
 * the page at a time. The days of the given people are flattened into one list, and a card's place
 * in it drives everything else: its position, its measured height and the number in its heading.
 * The editing state from outside decides which card must stay mounted even when it is scrolled
 * away.
 */
import { Box } from "@mantine/core";
import { IconUser } from "@tabler/icons-react";
import { defaultRangeExtractor, useVirtualizer } from "@tanstack/react-virtual";
import { useRef } from "react";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { AttendanceSessionCard } from "./AttendanceSessionCard.tsx";
import type { StaffDay } from "./sessions.ts";
import type { EditedNotes } from "./useEditedNotes.ts";

const CARD_HEIGHT = 180;

interface SessionLogProps {
  days: StaffDay[];
  /** Each card bears its person's name. */
  isNamed: boolean;
  editedNotes: EditedNotes;
}

/** The sessions of a day as cards. Only those in view are drawn, and the one whose notes are being edited. */
export function SessionLog({ days, isNamed, editedNotes }: SessionLogProps) {
  // The virtualizer reads this element for its height and scroll position. It is null until the
  // box is mounted, and stays so while the log is empty.
  const scroller = useRef<HTMLDivElement>(null);
  const log = days.flatMap(({ user, sessions }) => sessions.map((session) => ({ name: user.name, session })));
  // Holds one index, or none when nothing is being edited or the edited session is not in this
  // log.
  const edited = log.flatMap(({ session }, index) => (session.id === editedNotes.draft?.sessionId ? index : []));
  const cards = useVirtualizer({
    count: log.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => CARD_HEIGHT,
    // Without the added index, scrolling would unmount the card with the text field in use. The
    // set avoids drawing it twice, and the sort restores list order: 4, 5, 6 with an edited 2
    // gives 2, 4, 5, 6.
    rangeExtractor: (range) => [...new Set([...defaultRangeExtractor(range), ...edited])].sort((a, b) => a - b),
    gap: 10,
  });

  // This return has to come after the hooks above, since React needs them called in the same order
  // on every render.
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
                edited={editedNotes}
              />
            </div>
          );
        })}
      </div>
    </Box>
  );
}
