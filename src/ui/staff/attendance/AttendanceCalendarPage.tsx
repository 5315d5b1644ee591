/*
 * Shows the staff's attendance on one day: a month calendar on the left, and on the right the
 * counts, a person filter and the session log. Users and sessions are two separate queries, joined
 * by staffDays into one entry per listed person. The counts always cover everybody, while the log
 * narrows to the chosen person. Picking another day or person goes through editedNotes.leave,
 * because either would replace the log in which a note may be open.
 */
import { Badge, Group, Input, Paper, Select, Stack, Text } from "@mantine/core";
import { IconUser } from "@tabler/icons-react";
import { useState } from "react";
import { MonthGrid } from "#ui/core/kit/calendar/MonthGrid.tsx";
import { mondayOf, shiftMonth } from "#ui/core/kit/calendar/monthDays.ts";
import { useChosenDay, useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { EmptyState, FailedState, LoadingState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { useLiveQuery } from "../useLiveQuery.ts";
import { staffUsers } from "../users/store.ts";
import { SessionLog } from "./SessionLog.tsx";
import { type StaffDay, staffDays } from "./sessions.ts";
import { daySessions } from "./store.ts";
import { useEditedNotes } from "./useEditedNotes.ts";

/**
 * Matches no user in the lookup below, which is how the log comes to show everyone.
 */
const EVERYBODY = "all";

/**
 * Any other role, or none, is shown as "Staff".
 */
const roleLabels: Record<string, string> = { owner: "Owner", admin: "Admin" };

function Counters({ days }: { days?: StaffDay[] }) {
  // Without days the figure is a dash, but an empty list gives 0. Present and absent test the same
  // flag, so they add up to the total.
  const count = (color: string, counts: (day: StaffDay) => boolean) => (
    <Text span inherit c={color}>
      {days?.filter(counts).length ?? "—"}
    </Text>
  );
  return (
    <SummaryStrip>
      <MetricCard label="Total" value={count("#0369a1", () => true)} />
      <MetricCard label="Present" value={count("#15803d", (day) => day.isPresent)} />
      <MetricCard label="Absent" value={count("#b91c1c", (day) => !day.isPresent)} />
    </SummaryStrip>
  );
}

function PersonBadges({ day: { user, isPresent } }: { day: StaffDay }) {
  const badges = [
    { title: "Role", label: roleLabels[user.role?.name] ?? "Staff", color: "blue" },
    { title: "Status", label: isPresent ? "Present" : "Absent", color: isPresent ? "green" : "red" },
  ];
  // The labels are rendered as div elements because there is no input for them to belong to.
  return badges.map(({ title, label, color }) => (
    <Input.Wrapper key={title} label={translate(title)} labelElement="div" flex="none">
      <Group h={36}>
        <Badge size="lg" color={color}>
          {translate(label)}
        </Badge>
      </Group>
    </Input.Wrapper>
  ));
}

export default function AttendanceCalendarPage() {
  const today = useToday();
  const [date, setDate] = useChosenDay(today);
  // Kept apart from the chosen day, so paging through the months leaves the log as it is.
  const [month, setMonth] = useChosenDay(shiftMonth(mondayOf(today), 0));
  // EVERYBODY, a user's id as a string, or null once the field has been cleared.
  const [person, setPerson] = useState<string | null>(EVERYBODY);
  const users = useLiveQuery(staffUsers, undefined);
  const sessions = useLiveQuery(daySessions, { date });
  const editedNotes = useEditedNotes(sessions.refresh);

  const error = sessions.error ?? users.error;
  // Stays undefined until both queries have data and also after an error, even if older data is
  // still there. Counters then shows dashes.
  const days = !error && users.data && sessions.data ? staffDays(users.data, sessions.data) : undefined;
  // Undefined for everybody, for a cleared field and for an id that isn't in the day's list. Ids
  // are compared as strings because Select works with strings.
  const chosen = days?.find(({ user }) => String(user.zentrova_id) === person);
  // Built with no sessions at all, so the choices don't wait for the day's sessions, yet come from
  // the same staffDays as the log.
  const people = staffDays(users.data ?? [], []).map(({ user }) => ({
    value: String(user.zentrova_id),
    label: user.name,
  }));

  // The order of the checks matters: days is also missing after an error, so testing it first
  // would show loading forever in place of the failure.
  function log() {
    if (error)
      return <FailedState message={error} onRetry={() => Promise.all([users.refresh(), sessions.refresh()])} />;
    if (!days) return <LoadingState message="Loading attendance..." />;
    if (!person) return <EmptyState icon={IconUser} message="Please select a user to view check-in logs" />;
    // The key changes with day and person, which remounts the log and drops its internal state. If
    // the chosen id isn't found, everybody is listed, with names.
    return (
      <SessionLog key={date + person} days={chosen ? [chosen] : days} isNamed={!chosen} editedNotes={editedNotes} />
    );
  }

  return (
    <Page title="Attendance Calendar">
      <Group gap="sm" align="stretch" wrap="nowrap" flex={1} mih={0}>
        <MonthGrid
          fill
          month={month}
          onMonthChange={setMonth}
          selectedDay={date}
          onDayClick={(day) => editedNotes.leave(() => setDate(day))}
        />
        <Paper withBorder p="sm" flex={1.2} miw={0}>
          <Stack gap="sm" h="100%">
            <Counters days={days} />
            <Group gap="sm" wrap="nowrap">
              <Select
                searchable
                clearable
                flex={1}
                label={translate("Select User")}
                placeholder={`-- ${translate("Staff")} --`}
                comboboxProps={{ shadow: "md", keepMounted: false }}
                disabled={!users.data}
                data={[{ value: EVERYBODY, label: translate("All") }, ...people]}
                value={person}
                onChange={(chosen) => editedNotes.leave(() => setPerson(chosen))}
              />
              {chosen && <PersonBadges day={chosen} />}
            </Group>
            {log()}
          </Stack>
        </Paper>
      </Group>
    </Page>
  );
}
