import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { EditOrderPayload, SaveSalesOrderRequest, VoucherGraph } from "#shared/records/index.ts";
import { api, dataOf, savedData } from "#ui/core/bridge.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { selectSettings } from "#ui/core/settings/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { recordsChanged } from "#ui/core/store/sharedSlice.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import type { Bill } from "./bill.ts";
import { saveDraft, sealingDraft } from "./drafts.ts";
import { finishSale } from "./finishSale.ts";

/** A typed item or customer is stored with the voucher. Only then need the long lists be read again. */
function changesOf({ items = [], party }: Pick<EditOrderPayload, "items" | "party">) {
  const makesProduct = items.some((line) => !line.product_id || line.sub_type === "combo");
  return [...(makesProduct ? (["catalog_product"] as const) : []), ...(party.id ? [] : (["party"] as const))];
}

const addVoucher = asyncAction(
  "voucherEntity/addVoucher",
  async (request: SaveSalesOrderRequest, { dispatch }) => {
    const voucher = await savedData(api.saveSalesOrder(request));
    dispatch(recordsChanged(changesOf(request.saleOrder)));
    return voucher;
  },
  { logAs: "Error while creating voucher", changes: ["voucher", "payment"] },
);

export const editVoucher = asyncAction(
  "voucherEntity/editVoucher",
  async (order: EditOrderPayload, { dispatch }) => {
    const voucher = await savedData(api.editSalesOrder(order));
    dispatch(recordsChanged(changesOf(order)));
    return voucher;
  },
  { logAs: "Error while updating voucher", changes: ["voucher", "payment"] },
);

const getVoucherNumber = asyncAction(
  "voucherEntity/getVoucherNumber",
  (resource: VoucherType) => dataOf(api.getDocNumber({ resource })),
  { logAs: "Error while getting voucherNumber" },
);

/** The next number of a type, which is never handed out again; empty when that fails, and the save tries once more. */
export const reserveVoucherNumber =
  (type: VoucherType): AppThunk<Promise<string>> =>
  (dispatch) =>
    dispatch(getVoucherNumber(type))
      .unwrap()
      .catch(() => "");

/** The bill as it would be saved. Throws the text to show when it cannot be. */
export const checkSale =
  (bill: Bill): AppThunk<ReturnType<typeof finishSale>> =>
  (_, getState) =>
    finishSale(bill, { settings: selectSettings(getState()), userId: selectUserId(getState()) });

/** Checks and saves a new bill. Whatever stops it is thrown as the text to show; the bill's draft then stays. */
export const saveNewVoucher =
  (bill: Bill, { isInvoicePreview = false } = {}): AppThunk<Promise<VoucherGraph>> =>
  async (dispatch) => {
    const sale = dispatch(checkSale(bill));
    const voucher_number = bill.voucher_number.trim() || (await dispatch(reserveVoucherNumber(bill.type)));
    if (!voucher_number) throw new Error("Error while getting voucher number. Please try again later.");

    // The back end deletes the draft in the commit that stores the voucher: a crash leaves the one or the other.
    await dispatch(saveDraft({ ...bill, voucher_number }));
    const request = {
      ...sale,
      saleOrder: { ...sale.saleOrder, voucher_number },
      isInvoicePreview,
      draftId: bill.draftId,
      conversionSourceId: bill.conversion?.conversionSourceId,
    };
    return sealingDraft(bill, () => dispatch(addVoucher(request)).unwrap());
  };
