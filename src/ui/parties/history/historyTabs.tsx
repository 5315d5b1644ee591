/*
 * Holds two history views of a party: the edits made to its record and its reward points. Both
 * read a query by party id and leave loading and empty states to the shared tables. The reward
 * view works out its total from the same rows that it lists, so the two cannot disagree.
 */
import { Text } from "@mantine/core";
import { formatAmount } from "#shared/values/money.ts";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { EditHistoryTable } from "#ui/core/kit/history/EditHistoryTable.tsx";
import { type Column, dateColumn, numberColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { availablePoints, type RewardNote, rewardNotes } from "../details/rewards.ts";
import { partyChangeRules } from "./partyEdits.ts";
import { partyEditHistory } from "./store.ts";

export function PartyEditHistory({ partyId }: { partyId: number }) {
  return <EditHistoryTable query={useQuery(partyEditHistory, partyId)} rules={partyChangeRules} />;
}

const noteTypes = [
  { value: "credit", label: "Credit" },
  { value: "debit", label: "Debit" },
];

/**
 * Type labels are looked up in `noteTypes`, while the sign in the points column is decided by the
 * stored type itself.
 */
const rewardColumns: Column<RewardNote>[] = [
  dateColumn("Date", (note) => note.created_at),
  textColumn("Type", (note) => labelOf(noteTypes, note.type), { width: 120 }),
  numberColumn("Points", (note) => note.points, {
    width: 120,
    // Only "debit" gets a minus and red; whatever else is stored shows a plus and green. The
    // column's own value stays the bare number, so a debit and a credit of 50 have the same value
    // there and differ only in how they are drawn.
    cell: ({ type, points }) => (
      <Text span inherit c={type === "debit" ? "red.8" : "green.8"}>
        {`${type === "debit" ? "-" : "+"}${formatAmount(points)}`}
      </Text>
    ),
  }),
  textColumn("Details", (note) => note.notes),
];

export function PartyRewardHistory({ partyId }: { partyId: number }) {
  const query = useQuery(rewardNotes, partyId);
  // The data is undefined until the query has an answer. The hook has to run all the same, while
  // the total below waits for the data, so that no false zero shows up during loading.
  const table = useTable(query.data, rewardColumns);
  return (
    <>
      {query.data && (
        <Text fw={600}>
          {translate("Available Points: ")}
          <Text span inherit c="green.8">
            {formatAmount(availablePoints(query.data))} RP
          </Text>
        </Text>
      )}
      <DataTable label="Reward History" table={table} query={query} empty="No reward history available." fill />
    </>
  );
}
