import { errorMessage } from "#shared/errors.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import type { AppThunk } from "#ui/core/store/store.ts";
import { translate } from "#ui/i18n/index.ts";
import type { PaperWidth } from "#ui/invoices/index.ts";
import { printReceipt } from "#ui/invoices/index.ts";
import { saveInvoice } from "./actions.ts";

/** Saves, then prints without a dialog. The next bill does not wait for the printer. */
export const saveAndPrint =
  (paper: PaperWidth = "58mm"): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const voucher = await dispatch(saveInvoice());
    if (!voucher) return;
    // This notice covers the one about the sale, which a cashier who sees an error alone would enter again.
    dispatch(printReceipt(voucher, paper)).catch((error) =>
      notify.warning(`${translate("Sales Created Successfully")}. ${translate(errorMessage(error))}`),
    );
  };
