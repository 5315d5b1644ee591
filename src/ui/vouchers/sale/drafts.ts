import { useEffect, useRef } from "react";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { PaymentIntent } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { isRecord } from "#shared/values/json.ts";
import { toPaise } from "#shared/values/money.ts";
import { api, logError } from "#ui/core/bridge.ts";
import { ask } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import type { AppThunk, RootState } from "#ui/core/store/store.ts";
import { translate } from "#ui/i18n/index.ts";
import { type Bill, hasContent, isMarkedAsPaid, newBill } from "./bill.ts";
import { billTotals } from "./totals.ts";

const AUTOSAVE_PAUSE_MS = 750;

/** Drafts of bills that are sold, being saved or given up. A late autosave would bring one back, to be sold again. */
const sealedDrafts = new Set<string>();

const scopeOf = (state: RootState, voucherType: VoucherType) => ({
  userId: selectUserId(state),
  terminalId: state.initInstall.terminalId,
  voucherType,
});

function paymentIntentOf(bill: Bill): PaymentIntent | null {
  const { reference_number, mode } = bill.payment;
  return reference_number ? { reference_number, mode, amount: billTotals(bill).receivedNow } : null;
}

export const saveDraft =
  (bill: Bill): AppThunk<Promise<void>> =>
  async (_, getState) => {
    if (sealedDrafts.has(bill.draftId)) return;
    const contents = { payload: { voucherOrder: bill }, paymentIntent: paymentIntentOf(bill) };
    const answer = await api.saveVoucherDraft({ id: bill.draftId, ...scopeOf(getState(), bill.type), ...contents });
    if (!answer.success) throw new Error(answer.error || "Unable to persist voucher draft");
  };

async function deleteDraft({ draftId }: Bill): Promise<void> {
  await api.discardVoucherDraft({ id: draftId }).catch((error) => logError("Unable to discard voucher draft", error));
}

/** For a bill that is given up. */
export async function discardDraft(bill: Bill): Promise<void> {
  sealedDrafts.add(bill.draftId);
  await deleteDraft(bill);
}

/** Runs the work that ends a bill. From then on its draft is not written again, unless the work fails. */
export async function sealingDraft<Result>({ draftId }: Bill, work: () => Promise<Result>): Promise<Result> {
  sealedDrafts.add(draftId);
  try {
    return await work();
  } catch (error) {
    sealedDrafts.delete(draftId);
    throw error;
  }
}

/** The voucher that a conversion bills, as it is by now. */
async function sourceOf({ conversion }: Bill) {
  if (!conversion) return undefined;
  const answer = await api.getSalesOrder({ id: conversion.conversionSourceId });
  return answer.success ? answer.data.data[0] : undefined;
}

/**
 * The newest unfinished bill of this user, terminal and type. A failed look-up finds none. A conversion that is of no use
 * any more is dropped: it would bill its voucher a second time. One that may have been paid for is still found. With a
 * `convertedId`, only a conversion of that voucher is found. Another could bill the voucher once more, and one from before
 * its last edit would bill what it no longer says.
 */
export const findDraft =
  (type: VoucherType, convertedId: number | null = null): AppThunk<Promise<Bill | null>> =>
  async (dispatch, getState) => {
    const answer = await api.getVoucherDraft(scopeOf(getState(), type)).catch(() => null);
    if (!answer?.success || !answer.data || sealedDrafts.has(answer.data.id)) return null;
    const { id, payload, payment_intent: intent } = answer.data;
    const kept = isRecord(payload) && isRecord(payload.voucherOrder) ? (payload.voucherOrder as Partial<Bill>) : {};
    const isUnresolved = Boolean(intent?.reference_number);
    const draft: Bill = {
      ...newBill(type),
      ...kept,
      draftId: id,
      unresolvedPayment: isUnresolved ? intent : null,
    };
    const source = await sourceOf(draft);
    if (isFlagOn(source?.is_closed) && !isUnresolved) {
      await discardDraft(draft);
      return dispatch(findDraft(type, convertedId));
    }
    const isEditedSince = !isUnresolved && source?.updated_at !== draft.conversion?.sourceUpdatedAt;
    return convertedId && (source?.id !== convertedId || isEditedSince) ? null : draft;
  };

/** Asks whether to go on with a draft. Only the Discard button deletes it; Escape leaves it for the next time. */
export async function offerDraft(draft: Bill, message: string): Promise<boolean> {
  const answers = { confirmLabel: "Resume", cancelLabel: "Discard", isUnasked: true };
  const resumes = await ask({ title: "Unfinished sale", message, ...answers });
  if (resumes === false) await discardDraft(draft);
  if (!resumes) return false;
  notify.info("Unfinished sale restored");
  return true;
}

type PaymentFields = Pick<Bill, "payment" | "markAsPaid" | "unresolvedPayment">;

/**
 * Asks whether the payment that a resumed bill has brought along was made, unless another one has taken its place. Answers
 * what that changes on the bill, or null where the user turns back.
 */
export async function settlePayment(bill: Bill): Promise<Partial<PaymentFields> | null> {
  const { unresolvedPayment: earlier, payment } = bill;
  // Of a bill that is marked as paid, the amount follows its goods.
  const isSameAmount = isMarkedAsPaid(bill) || toPaise(payment.amount) === toPaise(earlier?.amount);
  const isSame =
    isSameAmount && earlier?.reference_number === payment.reference_number && earlier.mode === payment.mode;
  const settled = { unresolvedPayment: null };
  if (!isSame || billTotals(bill).receivedNow === 0) return settled;
  const isMade = await ask({
    title: "Has this payment been made?",
    message: [`${translate("Reference Number")}: ${payment.reference_number}`],
    confirmLabel: "Yes",
    cancelLabel: "No",
    isUnasked: true,
  });
  if (isMade === undefined) return null;
  const unpaid = { markAsPaid: false, payment: { ...payment, amount: 0, reference_number: "" } };
  return isMade ? settled : { ...settled, ...unpaid };
}

/** Writes the bill's draft at each pause in editing, and deletes it when the bill is emptied. Null writes nothing. */
export function useDraftAutosave(bill: Bill | null): void {
  const dispatch = useAppDispatch();
  const drafted = useRef<string>(null);
  useEffect(() => {
    if (!bill) return;
    if (hasContent(bill) || bill.unresolvedPayment) {
      drafted.current = bill.draftId;
      const write = () => dispatch(saveDraft(bill)).catch(() => notify.error("Unable to persist voucher draft"));
      const timer = setTimeout(write, AUTOSAVE_PAUSE_MS);
      return () => clearTimeout(timer);
    }
    if (drafted.current === bill.draftId) void deleteDraft(bill);
    drafted.current = null;
  }, [bill, dispatch]);
}
