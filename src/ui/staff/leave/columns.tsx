/*
 * Builds the table columns that the leave lists share, and the capitalising of names. A page takes
 * the ready columns as they are, or spreads one and overrides parts of it, so a change here shows
 * in both lists. `capitalised` touches only the first letter of a word: "ravi kumar" becomes "Ravi
 * Kumar", while later letters stay as typed.
 */
import { Badge, Text } from "@mantine/core";
import type { LeaveRequest } from "#shared/records/staff.ts";
import { type Column, dateColumn, nameColumn, numberColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { LeaveRow } from "./rows.ts";

type Status = LeaveRequest["is_approval"];

const statusLabels: Record<Status, string> = { pending: "Pending", approve: "Approved", decline: "Declined" };
const statusColors: Record<Status, string> = { pending: "yellow", approve: "green", decline: "red" };

export function statusColumn({ declinedLabel = statusLabels.decline } = {}): Column<LeaveRow> {
  // A status outside the known three is shown as the server sent it, on a yellow badge, instead of
  // leaving the cell blank.
  const labelOf = ({ is_approval }: LeaveRow) =>
    translate(is_approval === "decline" ? declinedLabel : (statusLabels[is_approval] ?? is_approval));
  // The label serves as value and as badge text, so both follow `declinedLabel`.
  return textColumn("Status", labelOf, {
    cell: (row) => <Badge color={statusColors[row.is_approval] ?? "yellow"}>{labelOf(row)}</Badge>,
  });
}

/** Staff write this freely. One endless word in it must not push the decision off the screen. */
export const reasonColumn = textColumn<LeaveRow>("Reason", (row) => row.notes, {
  cell: ({ notes }) => (
    <Text inherit lineClamp={2} miw={120} title={notes} style={{ overflowWrap: "anywhere" }}>
      {notes}
    </Text>
  ),
});

export const requestColumns = [
  nameColumn<LeaveRow>("Name", (row) => row.name),
  dateColumn<LeaveRow>("Leave From", (row) => row.leave_from),
  dateColumn<LeaveRow>("Leave To", (row) => row.leave_to),
  numberColumn<LeaveRow>("Leave Days", (row) => row.leave_days, { width: 110 }),
  reasonColumn,
  nameColumn<LeaveRow>("Approved By", (row) => row.approver),
];

/** Each word begins with a capital. */
export const capitalised = (name: string) => name.replace(/(?<=^|\s)\p{Ll}/gu, (letter) => letter.toUpperCase());
