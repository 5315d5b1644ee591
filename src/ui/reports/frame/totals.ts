/*
 * Adds up one field over a list of rows, as money or as a quantity; `AmountField` admits only
 * fields of numbers or nulls.
 */
import { type Amount, sumMoney, sumQuantities } from "#shared/values/money.ts";

type AmountField<Row> = { [Field in keyof Row]: Row[Field] extends number | null ? Field : never }[keyof Row];

export function totalOf<Row>(rows: readonly Row[], field: AmountField<Row>): number {
  return sumMoney(rows.map((row) => row[field] as Amount));
}

export function quantityOf<Row>(rows: readonly Row[], field: AmountField<Row>): number {
  return sumQuantities(rows.map((row) => row[field] as Amount));
}
