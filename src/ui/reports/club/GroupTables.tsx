/*
 * Splits rows by their group field into accordion sections, each with a table of its own. The
 * caller's choice of how many are open holds until the user opens or closes one; from then on the
 * user's choice decides.
 */
import { Accordion } from "@mantine/core";
import { type ReactNode, useMemo, useState } from "react";
import type { Column } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";

interface TableProps<Row> {
  rows: readonly Row[];
  columns: readonly Column<Row>[];
}

/**
 * A component of its own because useTable is a hook: the number of open sections changes, and
 * hooks can't be called a varying number of times in GroupTables.
 */
function GroupTable<Row>({ name, rows, columns }: TableProps<Row> & { name: string }) {
  return <DataTable label={name} table={useTable(rows, columns)} />;
}

interface GroupTablesProps<Row> extends TableProps<Row> {
  /**
   * Gets the group's name and its rows; without it the heading reads like "Gold (12)".
   */
  headingOf?(name: string, rows: Row[]): ReactNode;
  /** How many sections are open at first. */
  opened?: number;
}

const withCount = (name: string, rows: unknown[]) => `${name} (${rows.length})`;

/** A section for each group of rows, in the order of their first rows. Only an open one draws its table. */
export function GroupTables<Row extends { group: string }>({
  rows,
  columns,
  headingOf = withCount,
  opened = 1,
}: GroupTablesProps<Row>) {
  // A Map keeps its keys in the order they were added, so the caller sets the order of the
  // sections by sorting the rows.
  const groups = useMemo(() => [...Map.groupBy(rows, ({ group }) => group)], [rows]);
  const [chosen, setChosen] = useState<string[]>();
  // Undefined means untouched, and the first sections are then taken from the current groups. Once
  // touched, even an empty list is respected, so closing the last section does not reopen the
  // default ones.
  const open = chosen ?? groups.slice(0, opened).map(([name]) => name);
  return (
    <Accordion
      multiple
      variant="contained"
      value={open}
      onChange={setChosen}
      transitionDuration={0}
      style={{ overflowY: "auto" }}
    >
      {groups.map(([name, ofGroup]) => (
        <Accordion.Item key={name} value={name} bg="white">
          <Accordion.Control styles={{ label: { fontWeight: 600, paddingBlock: 8 } }}>
            {headingOf(name, ofGroup)}
          </Accordion.Control>
          <Accordion.Panel>
            {open.includes(name) && <GroupTable name={name} rows={ofGroup} columns={columns} />}
          </Accordion.Panel>
        </Accordion.Item>
      ))}
    </Accordion>
  );
}
