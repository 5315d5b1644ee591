/** Rows without their column names, which make up most of a long list's JSON. */
export interface PackedRows<Row> {
  columns: (keyof Row)[];
  values: unknown[][];
}

export function unpackRows<Row>({ columns, values }: PackedRows<Row>): Row[] {
  // Copies of one blank row share their layout; rows built up key by key take several times the memory.
  const blank = Object.fromEntries(columns.map((column) => [column, null]));
  return values.map((cells) => {
    const row: Record<PropertyKey, unknown> = { ...blank };
    columns.forEach((column, index) => {
      row[column] = cells[index];
    });
    return row as Row;
  });
}

/** The rows with further columns, which are worked out from each. */
export function withColumns<Row, More extends object>(
  rows: PackedRows<Row>,
  moreOf: (row: Row) => More,
): PackedRows<Row & More> {
  const more = unpackRows(rows).map(moreOf);
  return {
    columns: [...rows.columns, ...(Object.keys(more[0] ?? {}) as (keyof More)[])],
    values: rows.values.map((cells, index) => cells.concat(Object.values(more[index] ?? {}))),
  };
}
