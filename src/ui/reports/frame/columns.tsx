import { listedItemName } from "#shared/bookings/slotNames.ts";
import { voucherTypeLabel } from "#shared/documents/voucherTypes.ts";
import type { CsvCell } from "#shared/files/csv.ts";
import { formatHsn, hasHsn } from "#shared/gst/hsn.ts";
import { formatDate, localDay, type StoredDate } from "#shared/time/dates.ts";
import { type Amount, formatQuantity, sumMoney, toFixed2, toNumber } from "#shared/values/money.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import {
  type CellValue,
  type Column,
  dateColumn,
  moneyColumn,
  numberColumn,
  textColumn,
} from "#ui/core/kit/table/columns.tsx";
import { translate } from "#ui/i18n/index.ts";

export interface CsvColumn<Row> {
  csvHeader: string;
  csvValue(row: Row): CsvCell;
}

/** A column of the table that also knows its place in the CSV file. */
export type ReportColumn<Row> = Column<Row> & CsvColumn<Row>;

/** The ways in which the files write a value. */
export const written = {
  orDash: (value: CellValue) => value || "-",
  orBlank: (value: CellValue) => value || "",
  orZero: (value: CellValue) => value || 0,
  rounded: (amount: Amount) => toFixed2(amount),
  twoDecimals: (amount: Amount) => toFixed2(amount).toFixed(2),
  roundedOrNil: (amount: Amount) => toFixed2(amount) || "0.00",
  twoDecimalsOrZero: (amount: Amount) => (toFixed2(amount) ? toFixed2(amount).toFixed(2) : 0),
  // Not the stored time stamp, which is in UTC and would date a sale made after midnight to the day before.
  isoDay: (date: CellValue) => localDay(date) || "-",
  // The blank keeps a spreadsheet from reading the day as the month.
  dayFirst: (date: CellValue) => formatDate(date, "DD-MM-YYYY ") || "-",
};

/** A field of the row, or a value worked out from it. */
type Source<Row> = (keyof Row & string) | ((row: Row) => CellValue);

type Options<Row> = Partial<ReportColumn<Row>> & { write?(value: CellValue): CsvCell };

const getterOf = <Row,>(source: Source<Row>) =>
  typeof source === "function" ? source : (row: Row) => row[source] as CellValue;

/** The kinds of column of a report, for one type of row. The file's heading is the table's unless another is given. */
export function columnsOf<Row>() {
  type Get = (row: Row) => CellValue;

  const kind =
    (draw: (header: string, get: Get) => Column<Row>, usually: (value: CellValue) => CsvCell) =>
    (header: string, source: Source<Row>, { write = usually, ...options }: Options<Row> = {}): ReportColumn<Row> => {
      const get = getterOf(source);
      return { ...draw(header, get), csvHeader: header, csvValue: (row) => write(get(row)), ...options };
    };

  const labelled = (header: string, get: Get) =>
    textColumn(header, (row: Row) => translate(voucherTypeLabel(String(get(row) ?? ""))));
  const hsnText = (code: CellValue) => (hasHsn(code) ? formatHsn(code) : "-");

  return {
    text: kind(textColumn, written.orDash),
    itemName: kind(
      (header, get) => textColumn(header, (row: Row) => listedItemName(String(get(row) ?? ""))),
      (name) => listedItemName(String(name ?? "")) || "-",
    ),
    date: kind(
      (header, get) => dateColumn(header, get as (row: Row) => StoredDate, { width: undefined }),
      written.isoDay,
    ),
    money: kind(moneyColumn, written.rounded),
    /** Money that reads "-" when there is none. */
    tax: kind(
      (header, get) =>
        moneyColumn(header, get, { cell: (row) => (get(row) ? <PriceText fixed price={get(row)} /> : "-") }),
      written.rounded,
    ),
    /** Money with its sum in the totals row. */
    summed: kind(
      (header, get) =>
        moneyColumn(header, get, { footer: (rows) => <PriceText fixed price={sumMoney(rows.map(get))} /> }),
      written.twoDecimals,
    ),
    rate: kind(
      (header, get) => numberColumn(header, get, { cell: (row) => (get(row) ? `${get(row)}%` : "-") }),
      written.orZero,
    ),
    hsn: kind((header, get) => textColumn(header, (row: Row) => hsnText(get(row))), hsnText),
    voucherType: kind(labelled, (code) => voucherTypeLabel(String(code ?? "")) || "-"),

    quantity(header: string, source: Source<Row>, { unit, ...options }: Options<Row> & { unit?: Source<Row> } = {}) {
      function cell(row: Row) {
        const quantity = toNumber(getterOf(source)(row));
        return quantity ? `${formatQuantity(quantity)} ${(unit && getterOf(unit)(row)) ?? ""}`.trim() : "0";
      }
      return kind(numberColumn, written.orDash)(header, source, { cell, ...options });
    },
  };
}
