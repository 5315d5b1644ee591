import { unpackRows } from "#shared/bridge/packedRows.ts";
import { isNumberedByParty } from "#shared/documents/voucherTypes.ts";
import { financialYearOf, nowTimestamp } from "#shared/time/dates.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import type { Bill, EnteredVoucher } from "../sale/bill.ts";

/** Whether the supplier's number stands on another voucher of this type. It may come again after each March. */
export async function hasNamesake({ type, party, voucher_number, voucher_date, stored }: Bill): Promise<boolean> {
  const number = matchKey(voucher_number);
  if (!number || !party?.id || !isNumberedByParty(type)) return false;
  const request = { types: [type], partyId: party.id, search: number, light: true, rowsOnly: true };
  const { rows } = await dataOf(api.getSalesOrder(request));
  const year = financialYearOf(voucher_date ?? nowTimestamp());
  return (rows ? unpackRows(rows) : []).some(
    (other) =>
      other.id !== stored?.id &&
      matchKey(other.voucher_number) === number &&
      financialYearOf(other.voucher_date) === year,
  );
}

/** Two people may enter a supplier's bill from the same paper. False when the user finds that it is so. */
export async function confirmNumber({ bill, opened }: EnteredVoucher): Promise<boolean> {
  const keepsNumber = opened && [opened.voucher_number, ""].includes(bill.voucher_number.trim());
  if (keepsNumber || !(await hasNamesake(bill))) return true;
  return confirm({
    title: "Entered before?",
    message: "Another voucher of this party has the same number. This one may have been entered before.",
    confirmLabel: "Save anyway",
    danger: true,
  });
}
