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

/** For rows that all have the same columns. */
export function packRows<Row extends object>(rows: readonly Row[]): PackedRows<Row> {
  const columns = Object.keys(rows[0] ?? {}) as (keyof Row)[];
  return { columns, values: rows.map((row) => columns.map((column) => row[column])) };
}
