/** What would make the GSTR-1 file short, or have the portal refuse it. */
import { formatHsn } from "#shared/gst/hsn.ts";
import { formatDate, toLocalTime } from "#shared/time/dates.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { isGstinSound } from "#shared/values/identifiers.ts";
import { formatFixedAmount } from "#shared/values/money.ts";
import { totalOf } from "../../frame/totals.ts";
import { ctinOf, type Gstr1Sections } from "./gstr1Json.ts";

export interface FileFault {
  message: string;
  /** The amount or the numbers in question, if any. */
  subjects: string[];
}

/**
 * An empty number fails as well, since at least one character is needed. "INV/1" passes, "INV 3"
 * fails on its space.
 */
const PORTAL_NUMBER = /^[A-Za-z0-9/-]{1,16}$/;
const PORTAL_HSN = /^(\d{4}|\d{6}|\d{8})$/;
/**
 * Rates are compared exactly, so 13.8 is named although it lies between two known ones.
 */
const PORTAL_RATES = [0, 0.1, 0.25, 1, 1.5, 3, 5, 6, 7.5, 12, 18, 28, 40];

/**
 * Moves on from the first day by one or three months and back one day, then compares with the last
 * day. From 1 February 2024 that gives 29 February, so a period ending on the 28th fails. Months
 * count from 0, so a quarter may begin in months 0, 3, 6 or 9: April to June passes, February to
 * April does not.
 */
function isMonthOrQuarter({ firstDay, lastDay }: DayRange): boolean {
  const first = toLocalTime(firstDay);
  if (first?.date() !== 1) return false;
  const endsAfter = (months: number) => first.add(months, "month").subtract(1, "day").isSame(lastDay, "day");
  return endsAfter(1) || (first.month() % 3 === 0 && endsAfter(3));
}

/** The number of each voucher that has one of these lines. */
function numbersOf(lines: ({ voucherId: number } & ({ invNo: string | null } | { noteNo: string | null }))[]) {
  // Keyed by voucher and not by number: a bill with three lines counts once, while two bills with
  // the same number stay two entries, which `repeatedIn` depends on. A null number becomes an
  // empty text.
  const byVoucher = new Map(lines.map((line) => [line.voucherId, "invNo" in line ? line.invNo : line.noteNo]));
  return [...byVoucher.values()].map((number) => number ?? "");
}

/** The portal tells no capitals from small letters. */
function repeatedIn(numbers: string[]): string[] {
  // "INV/1" and "inv/1" fall into one group, and only the first spelling is named.
  const alike = Map.groupBy(numbers, (number) => number.toUpperCase());
  return [...alike.values()].filter((same) => same.length > 1).flatMap((same) => same.slice(0, 1));
}

/**
 * Each check fills a list of subjects, and an empty list means there is nothing to report. The
 * faults keep the order in which they are written here.
 */
export function fileFaults(
  gstin: string,
  days: DayRange,
  { b2b, b2cl, b2cs, cdnr, cdnur, exempt, hsn }: Gstr1Sections,
): FileFault[] {
  // `b2cs` mixes invoices with other vouchers, so it is narrowed to invoices first. Invoices and
  // notes are kept apart because a note may bear the same number as an invoice without being a
  // repeat.
  const invoices = numbersOf([...b2b, ...b2cl, ...b2cs.filter((line) => line.invType === "sales_invoice")]);
  const notes = numbersOf([...cdnr, ...cdnur]);
  // Lines for which `ctinOf` gives nothing drop out here; those with no GSTIN at all are named by
  // a check of their own.
  const buyers = [...b2b, ...cdnr].flatMap((line) => ctinOf(line) || []);
  const uncoded = hsn.filter((row) => row.hsn === null);
  // Checked as text, because the portal's rule counts digits. Rows without a code are left to
  // `uncoded`.
  const codes = hsn.flatMap((row) => (row.hsn === null ? [] : formatHsn(row.hsn)));
  const taxedSince = totalOf(Object.values(exempt).flat(), "taxedSince");
  const rates = [...b2b, ...b2cl, ...b2cs, ...cdnr, ...cdnur, ...hsn].map((row) => row.taxRate);
  const faults = [
    {
      message: "These are sample bills. Delete the sample data first:",
      subjects: numbersOf([...b2b, ...b2cl, ...b2cs, ...cdnr, ...cdnur].filter((line) => line.is_sample_data)),
    },
    {
      message: "Lines without an HSN code are left out of the HSN summary. Their taxable value:",
      subjects: uncoded.length > 0 ? [`₹${formatFixedAmount(totalOf(uncoded, "totalTaxableValue"))}`] : [],
    },
    {
      message: "Goods that bear GST now were billed without it. They are filed as non-GST supplies. Their value:",
      subjects: taxedSince > 0 ? [`₹${formatFixedAmount(taxedSince)}`] : [],
    },
    {
      message: "The portal takes HSN codes of 4, 6 or 8 digits. It will refuse:",
      subjects: [...new Set(codes)].filter((code) => !PORTAL_HSN.test(code)),
    },
    {
      message: "The portal does not know these tax rates, and will refuse them:",
      subjects: [...new Set(rates)].filter((rate) => !PORTAL_RATES.includes(rate)).map((rate) => `${rate}%`),
    },
    { message: "These numbers occur twice:", subjects: [...repeatedIn(invoices), ...repeatedIn(notes)] },
    {
      message: "The portal takes numbers of at most 16 letters, digits, - and /. It will refuse:",
      subjects: [...invoices, ...notes].filter((number) => !PORTAL_NUMBER.test(number)).map((number) => number || "?"),
    },
    {
      message: "These were billed to a registered party that no longer has a GSTIN:",
      subjects: numbersOf([...b2b, ...cdnr].filter((line) => !line.gstin)),
    },
    {
      message:
        "These were billed before the customer's GSTIN was entered. They are filed as sales to consumers, and the buyer gets no credit:",
      subjects: numbersOf(
        [...b2cl, ...b2cs].filter((line) => line.has_gstin_since && line.invType === "sales_invoice"),
      ),
    },
    {
      message: "These GSTINs are mistyped, and the portal will refuse them:",
      subjects: [...new Set([gstin, ...buyers])].filter((number) => !isGstinSound(number)),
    },
    {
      message: "The period is not a whole month or quarter:",
      subjects: isMonthOrQuarter(days) ? [] : [`${formatDate(days.firstDay)} – ${formatDate(days.lastDay)}`],
    },
  ];
  // A period that is whole, for one, leaves an empty list and is dropped here, so no faults at all
  // means an empty array.
  return faults.filter(({ subjects }) => subjects.length > 0);
}
