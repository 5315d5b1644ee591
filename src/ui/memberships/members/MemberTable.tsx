/*
 * Builds the state of a member table in a hook and draws it in a component. The split lets a page
 * own the table, so that its reset button reaches the filters, and hand the same object down to be
 * drawn. A click on a row stores that member's id, which opens the details beside the table.
 */
import { useMemo, useState } from "react";
import type { LightMember } from "#shared/records/index.ts";
import type { StaffUser } from "#shared/records/staff.ts";
import { byText, nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { type Table, useTable } from "#ui/core/kit/table/useTable.ts";
import type { Query } from "#ui/core/store/querySlice.ts";
import { useKeptUsers } from "#ui/staff/index.ts";
import { createdAtColumn } from "../columns.tsx";
import { MemberDetailDialog } from "./details/MemberDetailDialog.tsx";
import { measured } from "./form/memberForm.ts";

/**
 * The column's value is the raw field, while its cell shows the text that measured makes of it.
 */
const measureColumn = (header: string, field: "weight" | "height") =>
  textColumn<LightMember>(header, (member) => member[field], {
    ...byText,
    width: 90,
    cell: (member) => measured(member, field),
  });

/**
 * Null leaves the Trainer column out, whereas an empty list keeps it without names. The map saves
 * a search through the staff for each row. An age of 0 is passed on as null.
 */
function columnsOf(trainers: readonly StaffUser[] | null) {
  const names = new Map<number | null, string>(trainers?.map(({ zentrova_id, name }) => [zentrova_id, name]));
  return [
    nameColumn<LightMember>("Member", (member) => member.member_name, byText),
    textColumn<LightMember>("Mobile", (member) => member.mobile, { ...byText, width: 120 }),
    ...(trainers
      ? [textColumn<LightMember>("Trainer", (member) => names.get(member.trainer_id), { ...byText, width: 130 })]
      : []),
    textColumn<LightMember>("age", (member) => member.age || null, { ...byText, width: 80 }),
    textColumn<LightMember>("MEM NO", (member) => member.member_id, { ...byText, width: 140 }),
    measureColumn("weight", "weight"),
    measureColumn("height", "height"),
    createdAtColumn<LightMember>(),
  ];
}

export function useMemberTable(members: readonly LightMember[] | undefined, { withTrainer }: { withTrainer: boolean }) {
  const users = useKeptUsers();
  // The columns are rebuilt only when the staff or the flag change, not on each render of the
  // page.
  const columns = useMemo(() => columnsOf(withTrainer ? users : null), [withTrainer, users]);
  return useTable(members, columns);
}

/** A row opens the member's details. */
export function MemberTable({ table, query }: { table: Table<LightMember>; query: Query<unknown> }) {
  // Undefined means that no dialog is open. The dialog gets the id alone and reads the member
  // itself.
  const [openedId, setOpenedId] = useState<number>();
  return (
    <>
      <DataTable
        label="Members"
        table={table}
        query={query}
        empty="No members found. Please create new members."
        onRowClick={({ id }) => setOpenedId(id)}
        fill
      />
      {openedId && <MemberDetailDialog memberId={openedId} onClose={() => setOpenedId(undefined)} />}
    </>
  );
}
