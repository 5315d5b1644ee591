import { type Amount, sumMoney, toNumber } from "#shared/money.ts";

type AmountField<Row> = { [Field in keyof Row]: Row[Field] extends number | null ? Field : never }[keyof Row];

export function totalOf<Row>(rows: readonly Row[], field: AmountField<Row>): number {
  return sumMoney(rows.map((row) => row[field] as Amount));
}

/** Quantities may have more decimals than money. */
export function quantityOf<Row>(rows: readonly Row[], field: AmountField<Row>): number {
  return Number(rows.reduce((sum, row) => sum + toNumber(row[field]), 0).toFixed(6));
}
