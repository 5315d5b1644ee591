/** The GSTR-1 return in the JSON format of the GST portal. */

import { formatHsn } from "#shared/gst/hsn.ts";
import type {
  Gstr1ExemptSupplies,
  Gstr1HsnRow,
  Gstr1InvoiceLine,
  Gstr1Line,
  Gstr1NoteLine,
  HsnTotals,
} from "#shared/records/index.ts";
import { formatDate } from "#shared/time/dates.ts";
import { toFixed2 } from "#shared/values/money.ts";
import { totalOf } from "../../frame/totals.ts";
import { exemptTotals } from "./exemptSupplies.ts";

/**
 * The lists hold tax lines rather than vouchers: an invoice taxed at two rates arrives as several
 * lines with one voucherId, and the builders below gather them again. The hsn rows come already
 * summed.
 */
export interface Gstr1Sections {
  b2b: Gstr1InvoiceLine[];
  b2cl: Gstr1InvoiceLine[];
  b2cs: Gstr1InvoiceLine[];
  cdnr: Gstr1NoteLine[];
  cdnur: Gstr1NoteLine[];
  exempt: Gstr1ExemptSupplies;
  hsn: Gstr1HsnRow[];
}

/** From this day on the portal takes the HSN summary in two parts. */
const HSN_SPLIT_FROM = "2025-05-01";

/**
 * JSON.stringify drops a key whose value is undefined, so a list passed through here vanishes from
 * the text when it is empty.
 */
const unlessEmpty = <Entry>(entries: Entry[]) => (entries.length > 0 ? entries : undefined);

/**
 * The tuple type promises a first line, so callers may read `lines[0]` without a check.
 */
type Group<Line> = [first: Line, ...others: Line[]];

/**
 * The cast holds because Map.groupBy makes a group only for a key that some line produced. Groups
 * follow the first appearance of their key, and keys compare as in a Map, so a key of two parts
 * must be joined into one string.
 */
function groups<Line>(lines: Line[], keyOf: (line: Line) => unknown): Group<Line>[] {
  return [...Map.groupBy(lines, keyOf).values()] as Group<Line>[];
}

const vouchers = <Line extends Gstr1Line>(lines: Line[]) => groups(lines, (line) => line.voucherId);
/**
 * Upper case makes "27abc" and "27ABC" one buyer, both as a grouping key and in the output.
 */
export const ctinOf = (line: Gstr1Line) => line.gstin?.toUpperCase();
/**
 * A code of 7 becomes "07", and 27 stays "27".
 */
const posOf = (line: Gstr1Line) => String(line.place_of_supply).padStart(2, "0");
const dayOf = (date: string | null) => formatDate(date, "DD-MM-YYYY");

/** The sums of lines at one rate. The sections of inter-state supplies have no place for central and state tax. */
function taxesOf(lines: Group<Gstr1Line>, { isInterState = false } = {}) {
  // The rate is read from the first line alone, so the group must hold lines of one rate.
  // Spreading `false` adds no keys, which is how camt and samt disappear for inter-state sections.
  return {
    rt: lines[0].taxRate,
    txval: totalOf(lines, "taxable_value"),
    iamt: totalOf(lines, "igst"),
    ...(!isInterState && { camt: totalOf(lines, "cgst"), samt: totalOf(lines, "sgst") }),
    csamt: totalOf(lines, "cess"),
  };
}

/**
 * Lines at 18, 5 and 18 give two items: num 1 sums both lines at 18, num 2 holds the one at 5.
 */
function itemsOf(lines: Gstr1Line[], kind?: { isInterState: boolean }) {
  return groups(lines, (line) => line.taxRate).map((atRate, index) => ({
    num: index + 1,
    itm_det: taxesOf(atRate, kind),
  }));
}

/**
 * Each line of an invoice repeats these fields, so they are taken from one line and never summed.
 */
const invoiceHead = ({ invNo, invDate, invoiceValue }: Gstr1InvoiceLine) => ({
  inum: invNo,
  idt: dayOf(invDate),
  val: toFixed2(invoiceValue),
});

const noteHead = (line: Gstr1NoteLine) => ({
  ntty: "C",
  nt_num: line.noteNo,
  nt_dt: dayOf(line.noteDate),
  val: toFixed2(line.noteValue),
  pos: posOf(line),
});

const regularSupply = { rchrg: "N", inv_typ: "R" };

/**
 * Nests three levels: buyer, then voucher, then tax rate.
 */
function b2b(lines: Gstr1InvoiceLine[]) {
  return groups(lines, ctinOf).map((ofBuyer) => ({
    ctin: ctinOf(ofBuyer[0]),
    inv: vouchers(ofBuyer).map((invoice) => ({
      ...invoiceHead(invoice[0]),
      pos: posOf(invoice[0]),
      ...regularSupply,
      itms: itemsOf(invoice),
    })),
  }));
}

/**
 * The outer grouping is by place of supply, so pos stands on the group and not on each invoice.
 */
function b2cl(lines: Gstr1InvoiceLine[]) {
  return groups(lines, posOf).map((ofState) => ({
    pos: posOf(ofState[0]),
    inv: vouchers(ofState).map((invoice) => ({
      ...invoiceHead(invoice[0]),
      itms: itemsOf(invoice, { isInterState: true }),
    })),
  }));
}

/**
 * These supplies are reported without invoices, summed by place and rate: place 7 at 18 has the
 * key "07 18". The sply_ty of the first line speaks for the whole group.
 */
function b2cs(lines: Gstr1InvoiceLine[]) {
  return groups(lines, (line) => `${posOf(line)} ${line.taxRate}`).map((atRate) => ({
    sply_ty: atRate[0].sply_ty,
    typ: "OE",
    pos: posOf(atRate[0]),
    ...taxesOf(atRate),
  }));
}

function cdnr(lines: Gstr1NoteLine[]) {
  return groups(lines, ctinOf).map((ofBuyer) => ({
    ctin: ctinOf(ofBuyer[0]),
    nt: vouchers(ofBuyer).map((note) => ({ ...noteHead(note[0]), ...regularSupply, itms: itemsOf(note) })),
  }));
}

function cdnur(lines: Gstr1NoteLine[]) {
  return vouchers(lines).map((note) => ({
    typ: "B2CL",
    ...noteHead(note[0]),
    itms: itemsOf(note, { isInterState: true }),
  }));
}

/**
 * One amount other than zero in any row sends all the rows, the zero ones too. If every amount is
 * zero the section is left out.
 */
function nil(supplies: Gstr1ExemptSupplies) {
  const inv = exemptTotals(supplies).map(({ description: _, ...amounts }) => amounts);
  return inv.some((row) => row.nil_amt || row.expt_amt || row.ngsup_amt) ? { inv } : undefined;
}

/**
 * `shareOf` picks the totals to report, and null leaves the row out. The share is spread last so
 * that its totals replace those of the row. Numbering comes after this choice, so three rows of
 * which the second has no share are numbered 1 and 2.
 */
function hsnList(rows: Gstr1HsnRow[], shareOf: (row: Gstr1HsnRow) => HsnTotals | null) {
  const shares = rows.flatMap((row) => {
    const share = shareOf(row);
    return share ? { ...row, ...share } : [];
  });
  return shares.map((share, index) => ({
    num: index + 1,
    hsn_sc: formatHsn(share.hsn),
    uqc: share.unit,
    qty: toFixed2(share.totalQuantity),
    rt: share.taxRate,
    txval: toFixed2(share.totalTaxableValue),
    iamt: toFixed2(share.totalIGST),
    camt: toFixed2(share.totalCGST),
    samt: toFixed2(share.totalSGST),
    csamt: toFixed2(share.totalCess),
  }));
}

/**
 * Plain string comparison orders the dates because both are written year first. A period ending
 * "2025-04-30" gets the single `data` list, one ending "2025-05-31" the two parts; a quarter from
 * April to June is split as well, since only its last day counts.
 */
function hsn(allRows: Gstr1HsnRow[], lastDay: string) {
  const rows = allRows.filter((row) => row.hsn !== null);
  if (rows.length === 0) return undefined;
  if (lastDay < HSN_SPLIT_FROM) return { data: hsnList(rows, (row) => row) };
  return {
    hsn_b2b: unlessEmpty(hsnList(rows, (row) => row.b2b)),
    hsn_b2c: unlessEmpty(hsnList(rows, (row) => row.b2c)),
  };
}

/** The text of the file for the period that ends on `lastDay`. The portal refuses empty lists, so they are left out. */
export function gstr1Json(gstin: string, lastDay: string, sections: Gstr1Sections): string {
  // For a last day of "2025-05-31", fp is "052025".
  const document = {
    gstin,
    fp: formatDate(lastDay, "MMYYYY"),
    b2b: unlessEmpty(b2b(sections.b2b)),
    b2cl: unlessEmpty(b2cl(sections.b2cl)),
    b2cs: unlessEmpty(b2cs(sections.b2cs)),
    cdnr: unlessEmpty(cdnr(sections.cdnr)),
    cdnur: unlessEmpty(cdnur(sections.cdnur)),
    nil: nil(sections.exempt),
    hsn: hsn(sections.hsn, lastDay),
  };
  return JSON.stringify(document, null, 2);
}
