type ListName<Row> = { [Name in keyof Row]-?: Row[Name] extends readonly unknown[] ? Name : never }[keyof Row];

/** Fills in the named lists, which another server may leave out of its answer where they are empty. */
export function withLists<Row extends object>(row: Row, ...names: ListName<Row>[]): Row {
  return { ...row, ...Object.fromEntries(names.map((name) => [name, row[name] ?? []])) };
}
