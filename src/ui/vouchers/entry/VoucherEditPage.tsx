/*
 * Opens a stored voucher for editing. The page loads it, a guard decides whether it may be edited,
 * and the form then holds the bill, asks about a changed GSTIN and place of supply, and saves. The
 * voucher as first opened is kept apart from later versions of it: edits are compared with the
 * opened one, while received payments follow the current one.
 */
import { useEffect, useEffectEvent, useId, useState } from "react";
import { useParams } from "react-router";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { VoucherGraph } from "#shared/records/index.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useFormPage } from "#ui/core/kit/page/formPages.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { FailedState, LoadingState } from "#ui/core/kit/states.tsx";
import { useNavigateFromHere } from "#ui/core/routing/useNavigateFromHere.ts";
import { selectIsGstEnabled } from "#ui/core/settings/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { familyOf, type ListType, listPath } from "../families.ts";
import { setPlaceOfSupply } from "../sale/header.ts";
import { withSpareLines } from "../sale/lines.ts";
import { editedVoucher } from "../sale/queries.ts";
import { editRefusal } from "../view/guards.ts";
import { askNewPlaceOfSupply } from "./askNewPlaceOfSupply.ts";
import { ReceivedPayments } from "./footer/ReceivedPayments.tsx";
import { warnOfNewGoods } from "./newGoods.tsx";
import { confirmVoucher } from "./questions.ts";
import { isEdited, saveEditedVoucher } from "./saveEdit.ts";
import { billToEdit, hasNewGstin, newPlaceOf, partialPaymentWarning, receiptsOf } from "./storedBill.ts";
import { type ChangeBill, useBillEditor } from "./useBillEditor.ts";
import { VoucherForm } from "./VoucherForm.tsx";

/** Another GSTIN moves the voucher within a return that may have been filed, so no edit takes it unasked. */
async function takesNewGstin(voucher: VoucherGraph, change: ChangeBill): Promise<boolean> {
  const { party } = voucher;
  // False stands both for no new GSTIN and for a user who keeps the old one, so the caller needs
  // no third case.
  if (!hasNewGstin(voucher)) return false;
  const updates = await confirm({
    title: "GSTIN Changed",
    message: "The party's GSTIN has changed since this voucher was made. Do you want to update the voucher?",
    confirmLabel: "Yes, Update",
    cancelLabel: "No, Keep Original",
  });
  // Only the party is replaced here. The place of supply has its own question afterwards.
  if (updates) change((bill) => ({ ...bill, party }));
  return updates;
}

function StoredVoucherForm({ voucher, list }: { voucher: VoucherGraph; list: ListType }) {
  const dispatch = useAppDispatch();
  const editor = useBillEditor(() => withSpareLines(billToEdit(voucher)));
  const { bill, change, rules } = editor;
  // State without a setter, so a refreshed `voucher` prop does not move the base that the edits
  // and the partial payment check are compared with.
  const [opened] = useState(voucher);

  const askOnce = useEffectEvent(async () => {
    const place = newPlaceOf(voucher, bill, rules.homeState);
    // The argument is awaited first, so the GSTIN question comes before the one on the place. Its
    // answer decides whether updating the place is presented as the risky choice. With no new
    // place, the second question is skipped.
    const chosen = await askNewPlaceOfSupply(place, await takesNewGstin(voucher, change));
    if (chosen) change((held, current) => setPlaceOfSupply(held, chosen, current));
  });
  // The empty list keeps the questions to the opening of the form, and `void` keeps the promise
  // from reaching React as a cleanup function.
  useEffect(() => void askOnce(), []);

  // Payments change under the open form: in its own dialog, or on another terminal.
  const { received, receivedForItAlone } = receiptsOf(voucher);
  useEffect(() => {
    // Only the payment figures inside `stored` are replaced, so whatever the user has typed in the
    // meantime stays.
    change((held) => ({ ...held, stored: held.stored && { ...held.stored, received, receivedForItAlone } }));
  }, [change, received, receivedForItAlone]);

  const edit = { bill, rules, opened };
  const page = useFormPage({
    isDirty: () => isEdited(edit),
    exit: listPath(list),
    async onSave() {
      const warning = partialPaymentWarning(bill, opened);
      if (warning) notify.warning(warning);
      // The steps run from left to right and stop at the first that fails: a warning ends it
      // before any question is asked, and an unconfirmed voucher is not saved. The bare return
      // leaves out the `true` that reports success.
      if (warning || !(await dispatch(confirmVoucher(edit))) || !(await dispatch(saveEditedVoucher(edit)))) return;
      notify.success("Sales updated Successfully");
      warnOfNewGoods(bill);
      return true;
    },
  });

  /** Cancel names what it does, and asks nothing. */
  async function cancel() {
    // A request to cancel is dropped while the page is busy.
    if (!page.busy) await page.leave();
  }

  return (
    <VoucherForm
      title={familyOf(voucher.type).titles.edit}
      page={{ ...page, cancel }}
      editor={editor}
      receivedPayments={<ReceivedPayments voucher={voucher} />}
    />
  );
}

/** Judged once, on opening: a payment that arrives later must not take the form away from under the user. */
function GuardedForm({ voucher, list }: { voucher: VoucherGraph; list: ListType }) {
  const navigate = useNavigateFromHere();
  const isGstEnabled = useAppSelector(selectIsGstEnabled);
  const [refusal] = useState(() => editRefusal(voucher, isGstEnabled));
  if (!refusal) return <StoredVoucherForm voucher={voucher} list={list} />;
  return (
    <Page title={familyOf(voucher.type).titles.edit} onBack={() => navigate(listPath(list))}>
      <FailedState message={refusal.message} />
    </Page>
  );
}

export function VoucherEditPage({ type, list }: { type: VoucherType; list: ListType }) {
  const id = Number(useParams().id);
  // It stays the same while the page is mounted, so the query's argument names this opening of the
  // voucher and not just the voucher.
  const opening = useId();
  const { data: voucher, error, refresh } = useQuery(editedVoucher, { id, opening });
  // The key remounts the form for another voucher, so neither the earlier refusal nor the opened
  // copy carries over. Data is checked before the error, so a failed refresh does not replace a
  // form that has its voucher.
  if (voucher) return <GuardedForm key={id} voucher={voucher} list={list} />;
  return (
    <Page title={familyOf(type).titles.edit}>
      {error ? <FailedState message={error} onRetry={refresh} /> : <LoadingState />}
    </Page>
  );
}
