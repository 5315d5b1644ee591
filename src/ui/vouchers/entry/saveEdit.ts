import type { EditOrderPayload, SaleOrderPayload, VoucherGraph } from "#shared/records/index.ts";
import { parseRecord } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import { confirmReplace } from "#ui/core/kit/dialogs/confirm.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { checkSale, editVoucher } from "../sale/actions.ts";
import { type Bill, type BillRules, type EnteredVoucher, filledLines } from "../sale/bill.ts";
import { applyRules, withSpareLines } from "../sale/lines.ts";
import { readVoucher } from "../sale/queries.ts";
import { billTotals } from "../sale/totals.ts";
import { billToEdit } from "./storedBill.ts";

/** What the figures of a bill follow from. A mixture of two people's would not add up, so it counts as one field. */
function figuresOf(bill: Bill): string {
  const { party, place_of_supply, billing, shipTo, shipping, orderDiscount, isRoundedOff, charges, redemption } = bill;
  const lines = filledLines(bill).map(({ key: _, ...line }) => line);
  const supply = [party?.id ?? party?.name, party?.gstin, place_of_supply, billing, shipTo, shipping];
  return JSON.stringify([supply, lines, orderDiscount, isRoundedOff, charges, redemption]);
}

function ownFieldsOf({ voucher_number, voucher_date, due_date, notes, reference, tnc, custom_attributes }: Bill) {
  return { voucher_number, voucher_date, due_date, notes, reference, tnc, custom_attributes };
}

/** Fields that an edit must send even if it leaves the voucher's figures alone. They go as they are stored. */
function keptFigures({ type, party, metadata, ...stored }: VoucherGraph) {
  return {
    type,
    party: { id: party?.id },
    gstin: stored.gstin,
    supply_type: stored.supply_type,
    grand_total: toNumber(stored.grand_total),
    discount: toNumber(stored.discount),
    discount_amount: toNumber(stored.discount_amount),
    member_discount: toNumber(stored.member_discount),
    metadata: parseRecord(metadata),
  };
}

export type VoucherEdit = Required<EnteredVoucher>;

/** A stored voucher as its form shows it at first. */
export const billAsOpened = (voucher: VoucherGraph, rules: BillRules) =>
  applyRules(withSpareLines(billToEdit(voucher)), rules);

function changesOf({ bill, rules, opened }: VoucherEdit) {
  const before = billAsOpened(opened, rules);
  return {
    before,
    hasNewFigures: figuresOf(bill) !== figuresOf(before),
    changed: changedFields(ownFieldsOf(before), ownFieldsOf(bill), ["voucher_date", "due_date"]),
  };
}

/** Whether the form of a stored voucher holds anything that is not saved. */
export function isEdited(edit: VoucherEdit): boolean {
  const { hasNewFigures, changed } = changesOf(edit);
  return hasNewFigures || Object.keys(changed).length > 0 || billTotals(edit.bill).receivedNow > 0;
}

/** What the user changed of the voucher, and whether that replaces figures that somebody else has changed meanwhile. */
export function editOf(changes: VoucherEdit, order: SaleOrderPayload, stored: VoucherGraph) {
  const { bill, rules } = changes;
  const { before, hasNewFigures, changed } = changesOf(changes);
  const replacesOthers = hasNewFigures && figuresOf(billAsOpened(stored, rules)) !== figuresOf(before);
  const isSettledAnew = Boolean(order.is_paid) !== Boolean(stored.is_paid);
  const { voucher_date, due_date, notes, reference, tnc, custom_attributes: _, ...rest } = order;
  const { payment, paid_amount, updated_by, updated_at } = order;
  const own = { voucher_date, due_date, notes, reference, tnc, custom_attributes: changed.custom_attributes };
  const figures = hasNewFigures
    ? { ...rest, metadata: { ...parseRecord(stored.metadata), ...order.metadata } }
    : { ...keptFigures(stored), payment, paid_amount, updated_by, updated_at };
  const edit: EditOrderPayload = {
    ...figures,
    ...Object.fromEntries(Object.entries(own).filter(([name]) => name in changed)),
    ...(isSettledAnew && { due_date }),
    voucher_number: ("voucher_number" in changed && bill.voucher_number.trim()) || stored.voucher_number,
    id: stored.id,
  };
  return { edit, replacesOthers };
}

/** Checks and saves what was changed of a stored voucher. Nothing is saved, or answered, when the user turns back. */
export const saveEditedVoucher =
  (changes: VoucherEdit): AppThunk<Promise<VoucherGraph | undefined>> =>
  async (dispatch) => {
    const { bill, opened } = changes;
    const { saleOrder } = dispatch(checkSale(bill));
    const { edit, replacesOthers } = editOf(changes, saleOrder, await readVoucher(opened.id));
    if (replacesOthers && !(await confirmReplace({ title: "Voucher Changed" }))) return undefined;
    return dispatch(editVoucher(edit)).unwrap();
  };
