/*
 * Shows the messages logged for one phone number, newest first, under a heading for each day. The
 * phone is the argument of the query, and its rows are sorted here, so the server's order does not
 * matter. Timeline then groups them by day and hands them back one by one to be drawn. The date
 * field and the list are tied by the `data-day` attribute alone, which Timeline sets and the
 * field's handler looks up to scroll.
 */
import { Badge, Stack } from "@mantine/core";
import { IconFile } from "@tabler/icons-react";
import { useRef } from "react";
import { daysBetween, formatDate, today, toLocalTime } from "#shared/time/dates.ts";
import { bridge } from "#ui/core/bridge.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { webAddress } from "../webAddress.ts";
import { messageHistory, type SharedMessage } from "./store.ts";
import { Bubble, nearDayName, Timeline } from "./Timeline.tsx";

function headingOf(day: string): string {
  // Six days back is the last day that a weekday name tells apart from today's. On Friday, March
  // 14, 2025, the 8th reads "Saturday, Mar 8" and the 7th "March 7, 2025".
  if (daysBetween(day, today()) > 6) return formatDate(day, "MMMM D, YYYY");
  return `${nearDayName(day) ?? translate(formatDate(day, "dddd"))}, ${formatDate(day, "MMM D")}`;
}

/**
 * A time that cannot be read counts as 0 and so ends up last in the list.
 */
const timeOf = (message: SharedMessage) => toLocalTime(message.created_at)?.valueOf() ?? 0;

function Message({ message }: { message: SharedMessage }) {
  // The button is named after the last part of the path, or after the host where the path ends in
  // a slash: `/files/bill.pdf` gives `bill.pdf`, and `/` gives the host.
  const file = webAddress(message.file_url);
  return (
    <Bubble text={message.message} time={message.created_at}>
      {file && (
        <ToolButton
          label={file.pathname.split("/").at(-1) || file.host}
          icon={IconFile}
          onClick={() => bridge.ele.openExternalLink(file.href)}
        />
      )}
      <Badge color="gray">{translate("System Notification")}</Badge>
    </Bubble>
  );
}

function MessageList({ messages }: { messages: SharedMessage[] }) {
  const list = useRef<HTMLDivElement>(null);
  if (messages.length === 0) return <EmptyState message="No history available" />;
  // A day without messages has no element, and a cleared field searches for the day "null". In
  // both cases the list stays where it is.
  const scrollTo = (day: string | null) =>
    list.current?.querySelector(`[data-day="${day}"]`)?.scrollIntoView({ behavior: "smooth" });
  return (
    <>
      <DateField aria-label={translate("Date")} w={160} defaultValue={today()} onChange={scrollTo} />
      <Stack ref={list} gap="xs" flex={1} mih={0} style={{ overflowY: "auto" }}>
        <Timeline entries={messages.toSorted((a, b) => timeOf(b) - timeOf(a))} headingOf={headingOf}>
          {(message) => <Message message={message} />}
        </Timeline>
      </Stack>
    </>
  );
}

export function PartyMessageHistory({ phone }: { phone: string | null }) {
  // Called before the check for a phone, since hooks must run in the same order on every render.
  // Both null and an empty phone skip the fetch.
  const query = useQuery(messageHistory, phone || skip);
  if (!phone) return <MessageList messages={[]} />;
  return <Loaded query={query}>{(messages) => <MessageList messages={messages} />}</Loaded>;
}
