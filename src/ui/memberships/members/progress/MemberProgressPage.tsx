/*
 * Shows a member's progress over a chosen period, with the chart on the left and the entries as
 * cards on the right. Both sides draw the result of one query, which depends on the member and the
 * period's days. Adding and editing open the same dialog, while a card deletes its entry through a
 * store action.
 */
import { Group, Paper, Select, SimpleGrid, Stack, Text } from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import { lazy, Suspense, useState } from "react";
import type { MemberProgressRow } from "#shared/records/index.ts";
import { formatDate } from "#shared/time/dates.ts";
import { periodDays, periodLabels } from "#shared/time/periods.ts";
import { CreateButton, DeleteButton, IconButton } from "#ui/core/kit/buttons.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { measured } from "../form/memberForm.ts";
import { MemberProgressDialog } from "./MemberProgressDialog.tsx";
import { deleteProgress, memberProgress } from "./store.ts";

// The chart library is heavy, and every screen with a member's details leads here.
const MemberProgressChart = lazy(() => import("./MemberProgressChart.tsx"));

/**
 * Without `entry` the dialog makes a new one. `close` is wrapped so that it is called without a
 * result.
 */
const openEntry = (memberId: number, entry?: MemberProgressRow) =>
  openDialog((close) => <MemberProgressDialog memberId={memberId} entry={entry} onClose={() => close()} />);

function MemberProgressEntryCard({ entry }: { entry: MemberProgressRow }) {
  // A duration or calorie count of 0 or null leaves its detail out. The markup tests them with
  // `Boolean` because React would print a bare 0 standing before `&&`.
  const { workout_duration_minutes: minutes, calories_burned: calories } = entry;
  // Renames the entry's columns to the keys that `measured` reads.
  const body = { height: entry.height_cm, weight: entry.weight_kg };
  return (
    <Paper withBorder component="article" p="sm" flex="none">
      <Group gap={2} align="flex-start" wrap="nowrap">
        <SimpleGrid cols={3} verticalSpacing="xs" flex={1}>
          <Detail label="Measured Date">{formatDate(entry.measured_at)}</Detail>
          <Detail label="Height">{measured(body, "height")}</Detail>
          <Detail label="Weight">{measured(body, "weight")}</Detail>
          {Boolean(minutes) && <Detail label="Workout Duration">{`${minutes} min`}</Detail>}
          {Boolean(calories) && <Detail label="Calories Burned">{`${calories} kcal`}</Detail>}
        </SimpleGrid>
        <IconButton label="Edit" icon={IconPencil} onClick={() => openEntry(entry.member_id, entry)} />
        <DeleteButton action={() => deleteProgress(entry.id)} message="Progress deleted successfully" />
      </Group>
    </Paper>
  );
}

export function MemberProgressPage({ memberId }: { memberId: number }) {
  // Holds a key of `periodLabels`. The select may report null when the chosen option is clicked
  // again; its handler ignores that, so a period stays chosen. A key ending in "year" makes the
  // chart label its points by month.
  const [range, setRange] = useState("current-month");
  const days = periodDays(range, "monday");
  // A period without days skips the query instead of asking without limits.
  const query = useQuery(memberProgress, days ? { memberId, ...days } : skip);
  // Keeps only the periods that `periodDays` can turn into days, with the same week start as the
  // query above. Each option offered therefore leads to a real range.
  const ranges = Object.entries(periodLabels)
    .filter(([key]) => periodDays(key, "monday"))
    .map(([value, label]) => ({ value, label: translate(label) }));
  // The full-height row and the zero minimum heights let the history scroll inside its own column;
  // otherwise a long list would stretch the layout.
  return (
    <SimpleGrid cols={2} flex={1} mih={0} style={{ gridTemplateRows: "100%" }}>
      <Stack gap="sm">
        <Select
          w={180}
          label={translate("Date Range")}
          maxDropdownHeight={300}
          data={ranges}
          value={range}
          onChange={(key) => key && setRange(key)}
        />
        <Suspense>
          <MemberProgressChart entries={query.data ?? []} isYear={range.endsWith("year")} />
        </Suspense>
      </Stack>
      <Stack gap="sm">
        <Group justify="space-between">
          <Text fw={600}>{translate("History")}</Text>
          <CreateButton label="Add" onClick={() => openEntry(memberId)} />
        </Group>
        <Stack gap="xs" flex={1} mih={0} style={{ overflowY: "auto" }}>
          <Loaded query={query}>
            {(entries) => entries.map((entry) => <MemberProgressEntryCard key={entry.id} entry={entry} />)}
          </Loaded>
          {query.data?.length === 0 && <EmptyState message="No history available" />}
        </Stack>
      </Stack>
    </SimpleGrid>
  );
}
