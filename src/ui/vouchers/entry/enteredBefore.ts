import { unpackRows } from "#shared/bridge/packedRows.ts";
import { documentPrefixes } from "#shared/documents/prefixes.ts";
import { isNumberedByParty } from "#shared/documents/voucherTypes.ts";
import { isWalkIn } from "#shared/records/parties.ts";
import { financialYearOf, localDay, nowTimestamp, toLocalTime } from "#shared/time/dates.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { toPaise } from "#shared/values/money.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import type { Bill, EnteredVoucher } from "../sale/bill.ts";
import { billTotals } from "../sale/totals.ts";

/** The other vouchers of the bill's type and party. */
async function othersOf({ type, party, stored }: Bill, narrowed: PeriodBounds & { search?: string }) {
  const request = { types: [type], partyId: party?.id, ...narrowed, light: true, rowsOnly: true };
  const { rows } = await dataOf(api.getSalesOrder(request));
  return (rows ? unpackRows(rows) : []).filter(({ id }) => id !== stored?.id);
}

/** Whether the supplier's number stands on another voucher of this type. It may come again after each March. */
export async function hasNamesake(bill: Bill): Promise<boolean> {
  const number = matchKey(bill.voucher_number);
  if (!number || !bill.party?.id || !isNumberedByParty(bill.type)) return false;
  const year = financialYearOf(bill.voucher_date ?? nowTimestamp());
  return (await othersOf(bill, { search: number })).some(
    (other) => matchKey(other.voucher_number) === number && financialYearOf(other.voucher_date) === year,
  );
}

const lacksSuppliersNumber = ({ voucher_number }: Pick<Bill, "voucher_number">) =>
  !voucher_number.trim() || voucher_number.startsWith(`${documentPrefixes.purchase_invoice}/`);

/** In the month before. Where a supplier comes more often, two purchases come to the same total by chance. */
const FEW_PURCHASES = 10;

/**
 * Whether another purchase of the same amount lies less than a month off, and one of the two lacks the supplier's number:
 * goods come with a slip, and the bill follows. Where a quarter has several, the supplier always brings the same.
 */
export async function hasTwin(bill: Bill): Promise<boolean> {
  const date = toLocalTime(bill.voucher_date ?? nowTimestamp());
  if (bill.type !== "purchase_invoice" || !bill.party?.id || isWalkIn(bill.party) || !date) return false;
  const monthBefore = date.subtract(1, "month").format("YYYY-MM-DD");
  const startDate = date.subtract(3, "month").add(1, "day").format("YYYY-MM-DD");
  const endDate = date.add(1, "month").subtract(1, "day").format("YYYY-MM-DD");
  const total = toPaise(billTotals(bill).payable);
  const others = await othersOf(bill, { startDate, endDate });
  const [twin, ...more] = others.filter((other) => toPaise(other.grand_total) === total);
  if (!twin || more.length > 0 || ![bill, twin].some(lacksSuppliersNumber)) return false;
  const near = others.filter(({ voucher_date }) => localDay(voucher_date) > monthBefore);
  if (!near.includes(twin)) return false;
  return near.length <= FEW_PURCHASES || localDay(twin.voucher_date) === date.format("YYYY-MM-DD");
}

const confirmAnew = (question: { message: string }) =>
  confirm({ title: "Entered before?", ...question, confirmLabel: "Save anyway", danger: true });

/** Two people may enter a supplier's bill from the same paper. False when the user finds that it is so. */
export async function confirmFirstEntry({ bill, opened }: EnteredVoucher): Promise<boolean> {
  const keepsNumber = opened && [opened.voucher_number, ""].includes(bill.voucher_number.trim());
  if (!keepsNumber && (await hasNamesake(bill))) {
    return confirmAnew({
      message: "Another voucher of this party has the same number. This one may have been entered before.",
    });
  }
  if (!opened && (await hasTwin(bill))) {
    return confirmAnew({
      message:
        "Another purchase from this supplier within a month has the same total. This one may have been entered before.",
    });
  }
  return true;
}
