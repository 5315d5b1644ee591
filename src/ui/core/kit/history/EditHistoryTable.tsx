import { useMemo } from "react";
import { translate } from "#ui/i18n/index.ts";
import type { Query } from "../../store/querySlice.ts";
import { type Column, dateTimeColumn } from "../table/columns.tsx";
import { DataTable } from "../table/DataTable.tsx";
import { useTable } from "../table/useTable.ts";
import { type ChangeRules, changesOf, type EditHistoryEntry, type FieldChange } from "./changes.ts";

type Edit = EditHistoryEntry & { changes: FieldChange[]; unchanged?: string };

const columns: Column<Edit>[] = [
  dateTimeColumn<Edit>("Date", (edit) => edit.created_at),
  {
    header: "Edited Details",
    cell: ({ changes, created_by_name, unchanged = "" }) =>
      changes.length === 0
        ? translate(unchanged)
        : changes.map(({ field, from, to }) => (
            <div key={field} style={{ overflowWrap: "anywhere" }}>
              <b>{translate(field)}</b> {translate("changed from")} <b>{from}</b> {translate("to")} <b>{to}</b>{" "}
              {translate("edited by")} <b>{created_by_name || "-"}</b>
            </div>
          )),
  },
];

interface EditHistoryTableProps {
  query: Query<EditHistoryEntry[]>;
  /** Define them at module level. */
  rules?: ChangeRules;
  empty?: string;
  /** What an edit that changed nothing reads. Without it, such edits are left out. */
  unchanged?: string;
}

/** The edits of any record, one line for each changed field. */
export function EditHistoryTable({ query, rules, empty, unchanged }: EditHistoryTableProps) {
  const edits = useMemo(
    () =>
      query.data
        ?.map((entry) => ({ ...entry, unchanged, changes: changesOf(entry, rules) }))
        .filter((edit) => unchanged || edit.changes[0]),
    [query.data, rules, unchanged],
  );
  return <DataTable label="Edit History" table={useTable(edits, columns)} query={query} empty={empty} fill />;
}
