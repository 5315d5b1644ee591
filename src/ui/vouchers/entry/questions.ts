import { selectTenantId } from "#ui/core/session/selectors.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { checkSale } from "../sale/actions.ts";
import type { EnteredVoucher } from "../sale/bill.ts";
import { confirmReturn, confirmReuse } from "./changedBill.ts";
import { confirmFirstEntry } from "./enteredBefore.ts";
import { confirmNewGoods } from "./newGoods.tsx";
import { confirmPayment } from "./paidBefore.ts";
import { confirmCreditNote } from "./supplierNote.ts";
import { confirmPrices } from "./unpriced.tsx";

/**
 * What is asked before a voucher is saved. A question answers false when the user turns back. It interrupts everybody, so it
 * comes only where the voucher is hardly ever meant, says what would happen, and has Enter on Cancel.
 */
const questions: ((entered: EnteredVoucher, tenantId: number | undefined) => Promise<boolean>)[] = [
  confirmCreditNote,
  confirmReuse,
  confirmReturn,
  confirmNewGoods,
  confirmPrices,
  confirmFirstEntry,
  confirmPayment,
];

/** Whether the user means what is on the form. What it lacks is thrown first. */
export const confirmVoucher =
  (entered: EnteredVoucher): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    dispatch(checkSale(entered.bill));
    const tenantId = selectTenantId(getState());
    for (const confirms of questions) if (!(await confirms(entered, tenantId))) return false;
    return true;
  };
