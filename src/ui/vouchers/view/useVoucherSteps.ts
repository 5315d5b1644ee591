/*
 * Runs the edit and delete steps of a voucher view: guard first, then a question where one is
 * needed, then the navigation or the deletion. Refusals and failed deletions are thrown, so the
 * caller has to show them; a declined question ends the step quietly.
 */
import { useNavigate } from "react-router";
import type { VoucherGraph } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { confirm, confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { selectIsGstEnabled } from "#ui/core/settings/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { editPath } from "../families.ts";
import { deleteVoucher } from "./actions.ts";
import { filedQuestion, isInFiledReturn } from "./filedReturn.ts";
import { deleteRefusal, editRefusal, losesGst } from "./guards.ts";
import { deleteServiceInvoice } from "./serviceInvoices.ts";

const confirmGstLoss = () =>
  confirm({
    title: "GST Disabled",
    message:
      "Existing transaction will be affected because GST toggle is OFF. Some items still have GST applied. Do you want to continue?",
    confirmLabel: "Proceed",
  });

/** Editing and deleting a voucher from one of its views. A step that the guards refuse throws their text. */
export function useVoucherSteps(voucher: VoucherGraph) {
  const navigate = useNavigate();
  const dispatch = useAppDispatch();
  const isGstEnabled = useAppSelector(selectIsGstEnabled);
  const mayDelete = !useAppSelector(selectIsStaff);

  // The question comes up only with GST off and a taxed line on the voucher. By then nothing has
  // been paid on it, since `editRefusal` already turns away a partly paid one.
  async function edit() {
    const refusal = editRefusal(voucher, isGstEnabled);
    if (refusal) throw new Error(refusal.message);
    if (!losesGst(voucher, isGstEnabled) || (await confirmGstLoss()))
      await navigate(editPath(voucher.type, voucher.id));
  }

  async function remove(onDeleted: () => unknown) {
    const refusal = deleteRefusal(voucher);
    if (refusal) throw new Error(refusal.message);
    // A taxed sale of 20 March counts as reported from 11 April on, and then the warning about the
    // filed return replaces the usual delete question. With GST off this is not looked at.
    const changesReturn = isGstEnabled && isInFiledReturn(voucher);
    const question = { ...filedQuestion, confirmLabel: "Yes, Delete" };
    if (!(await (changesReturn ? confirm(question) : confirmDelete()))) return;
    // A service invoice has to be deleted on the server as well as here. `unwrap` throws on
    // failure, so neither the notice nor `onDeleted` follows a deletion that did not succeed.
    if (isFlagOn(voucher.is_service)) await dispatch(deleteServiceInvoice(voucher.id)).unwrap();
    else await dispatch(deleteVoucher(voucher.id)).unwrap();
    notify.success("Voucher deleted successfully");
    await onDeleted();
  }

  return { edit, mayDelete, remove };
}
