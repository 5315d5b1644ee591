import { errorMessage } from "#shared/errors.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import type { AppThunk } from "#ui/core/store/store.ts";
import type { PaperWidth } from "#ui/invoices/index.ts";
import { printReceipt } from "#ui/invoices/index.ts";
import { submitBill } from "./actions.ts";

/** Saves, then prints without a dialog. The next bill does not wait for the printer. */
export const saveAndPrint =
  (paper: PaperWidth = "58mm"): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const voucher = await dispatch(submitBill());
    if (voucher) dispatch(printReceipt(voucher, paper)).catch((error) => notify.error(errorMessage(error)));
  };
