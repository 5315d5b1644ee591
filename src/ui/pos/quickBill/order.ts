/*
 * Turns a quick bill into a POS order and stores it. `placeOrder` checks lines and payment, lets
 * the user confirm, reshapes the sale and dispatches `addPosOrder`; a null result means the user
 * declined.
 */
import type { PosOrder } from "#shared/records/index.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { recordsChanged } from "#ui/core/store/sharedSlice.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { type Bill, billTotals, checkSale, setPayment } from "#ui/vouchers/index.ts";
import { confirmUnpaid } from "../engine/save.ts";

export const CHARGE_TYPE = "Additional charges";

const addPosOrder = asyncAction(
  "posOrder/addNew",
  async (posOrder: PosOrder, { dispatch }) => {
    await dataOf(api.savePosOrder({ posOrder }));
    // A party without an id is stored along with the order, so lists of parties must be refreshed
    // too.
    if (!posOrder.party.id) dispatch(recordsChanged(["party"]));
  },
  { logAs: "Error while fetching Pos Order", changes: ["voucher", "payment"] },
);

/** Saves the quick bill, or throws the text to show. What was handed over beyond the total is change, not payment. */
export const placeOrder =
  (bill: Bill): AppThunk<Promise<PosOrder | null>> =>
  async (dispatch) => {
    const { payable, receivedNow } = billTotals(bill);
    if (bill.lines.length === 0) throw new Error("Please add products first");
    if (receivedNow <= 0) throw new Error("Please receive payment first");

    // With 480 payable and 500 received, 480 is recorded; with 450, 450.
    const { saleOrder } = dispatch(checkSale(setPayment(bill, { amount: Math.min(receivedNow, payable) })));
    if (!(await confirmUnpaid(bill))) return null;
    const { addresses: _, items, charges, payment = {}, ...fields } = saleOrder;
    // Spread order matters: the bill's charge overrides the defaults, and `net_total` comes last
    // to match its value, or 0 without one.
    const order: PosOrder = {
      ...fields,
      items: items.map(({ sub_type: _, ...line }) => ({ ...line, product_id: Number(line.product_id) })),
      charges: {
        charge_type: CHARGE_TYPE,
        charge_value: 0,
        ...charges?.[0],
        net_total: charges?.[0]?.charge_value ?? 0,
      },
      payment,
    };
    // `unwrap` throws on failure, so no success notice follows.
    await dispatch(addPosOrder(order)).unwrap();
    notify.success("Order Placed!");
    return order;
  };
