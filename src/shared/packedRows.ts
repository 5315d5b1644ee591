/** Rows without their column names, which make up most of a long list's JSON. All rows have the same columns. */
export interface PackedRows<Row> {
  columns: (keyof Row)[];
  values: unknown[][];
}

export function packRows<Row extends object>(rows: readonly Row[]): PackedRows<Row> {
  return { columns: Object.keys(rows[0] ?? {}) as (keyof Row)[], values: rows.map(Object.values) };
}

export function unpackRows<Row>({ columns, values }: PackedRows<Row>): Row[] {
  // Copies of one blank row share their layout; rows built up key by key take several times the memory.
  const blank = Object.fromEntries(columns.map((column) => [column, null]));
  return values.map((cells) => {
    const row: Record<PropertyKey, unknown> = { ...blank };
    for (const [index, column] of columns.entries()) row[column] = cells[index];
    return row as Row;
  });
}
