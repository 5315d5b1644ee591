import { useEffectEvent, useLayoutEffect, useState } from "react";
import { useSearchParams } from "react-router";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { errorMessage } from "#shared/errors.ts";
import { stateOf } from "#shared/gst/states.ts";
import { confirmLeave } from "#ui/core/kit/dialogs/confirm.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useFormPage } from "#ui/core/kit/page/formPages.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { familyOf, type ListType, listPath, viewPath } from "../families.ts";
import { reserveVoucherNumber, saveNewVoucher } from "../sale/actions.ts";
import { type Bill, hasContent, keepRoundOff, newBill } from "../sale/bill.ts";
import { discardDraft, findDraft, offerDraft, saveDraft, settlePayment, useDraftAutosave } from "../sale/drafts.ts";
import { setParty, setPlaceOfSupply } from "../sale/header.ts";
import { applyRules, withItemsOf, withSpareLines } from "../sale/lines.ts";
import { storedVoucher } from "../sale/queries.ts";
import { isConvertible } from "../view/guards.ts";
import { askNewPlaceOfSupply } from "./askNewPlaceOfSupply.ts";
import { warnOfDearerGoods } from "./dearerGoods.tsx";
import { focusFreeLine } from "./focus.ts";
import { nameLeftGoods } from "./leftGoods.ts";
import { warnOfNewGoods } from "./newGoods.tsx";
import { confirmVoucher } from "./questions.ts";
import { addressesOf, billToConvert, hasNewGstin, newPlaceOf } from "./storedBill.ts";
import { type BillEditor, useBillEditor } from "./useBillEditor.ts";
import { VoucherForm } from "./VoucherForm.tsx";

/** Fills the form from the voucher to convert or from a draft, and gives it a number. True once drafts may be written. */
function useOpening({ bill: { type }, rules, change }: BillEditor, sourceId: number | null): boolean {
  const dispatch = useAppDispatch();
  const [isReady, setReady] = useState(false);

  /** The voucher that a conversion starts from, as long as it is still open. */
  async function openSource(id: number) {
    const source = await dispatch(storedVoucher.fetch(id))
      .unwrap()
      .catch(() => null);
    if (source && familyOf(source.type).convertsTo === type && isConvertible(source)) return source;
    notify.error("This voucher cannot be converted");
    return null;
  }

  async function resume(closed: AbortSignal) {
    const draft = await dispatch(findDraft(type, sourceId));
    if (!draft || closed.aborted) return null;
    const resumes = await offerDraft(draft, "An unfinished sale was found. Resume it?");
    return resumes ? { ...draft, isFromCounter: false } : null;
  }

  async function findStart(closed: AbortSignal): Promise<Bill | null> {
    const draft = await resume(closed);
    const id = draft?.conversion?.conversionSourceId ?? sourceId;
    const source = id && !closed.aborted ? await openSource(id) : null;
    // What may have been paid for stays tied to its voucher, which the back end bills only once.
    if (draft) return source || draft.unresolvedPayment ? draft : { ...draft, conversion: null };
    if (!source) return null;
    const bill = billToConvert(source, type);
    const place = newPlaceOf(source, bill, rules.homeState);
    // The original place comes with the address that named it, or the bill would bear the tax of another state.
    if (!(await askNewPlaceOfSupply(place, hasNewGstin(source))))
      return place ? { ...bill, ...addressesOf(source) } : bill;
    // Who is registered in another state by now has another address too.
    return stateOf(bill.party) ? setParty(bill, bill.party, rules) : setPlaceOfSupply(bill, place, rules);
  }

  const open = useEffectEvent(async (closed: AbortSignal) => {
    const start = await findStart(closed);
    if (closed.aborted) return;
    if (start) change((held, rules) => applyRules(withSpareLines(withItemsOf(held, start)), rules));
    // A name that is typed next is that of goods, and would replace the party.
    if (start?.party) focusFreeLine(change);
    setReady(true);
    if (start?.voucher_number) return;
    const reserved = await dispatch(reserveVoucherNumber(type));
    change((bill) => ({ ...bill, voucher_number: bill.voucher_number || reserved }));
  });

  // A layout effect runs ahead of the fields' own effects, whose long lists would otherwise be read before the draft.
  useLayoutEffect(() => {
    const closing = new AbortController();
    void open(closing.signal);
    return () => closing.abort();
  }, []);
  return isReady;
}

interface CreatePageProps {
  type: VoucherType;
  /** The list that Cancel leads back to. */
  list: ListType;
}

function NewVoucherForm({ type, list, sourceId }: CreatePageProps & { sourceId: number | null }) {
  const dispatch = useAppDispatch();
  const editor = useBillEditor(() => withSpareLines(newBill(type)));
  const { bill, rules, set } = editor;
  useDraftAutosave(useOpening(editor, sourceId) ? bill : null);

  const keepDraft = () => dispatch(saveDraft(bill)).catch((error) => notify.error(errorMessage(error)));

  /** Leaving keeps the bill as a draft, and cancelling does not. */
  async function ask() {
    try {
      // The draft would hold an earlier figure in place of a refused text.
      requireTakenTexts();
    } catch (error) {
      notify.error(errorMessage(error));
      return false;
    }
    if (!(await confirmLeave())) return false;
    // The last keystrokes may be younger than the last autosave.
    await keepDraft();
    return true;
  }

  const page = useFormPage({
    isDirty: hasContent(bill),
    ask,
    exit: listPath(list),
    onDiscard: () => discardDraft(bill),
    async onSave(isInvoicePreview = false) {
      const settled = (await dispatch(confirmVoucher({ bill, rules }))) && (await settlePayment(bill));
      if (!settled) {
        // Back closes the question and the form at once. Whoever types on is not held up, and may save at once.
        void keepDraft();
        return;
      }
      if (bill.unresolvedPayment) set(settled);
      const { id } = await dispatch(saveNewVoucher({ ...bill, ...settled }, { isInvoicePreview }));
      keepRoundOff(bill);
      notify.success("Sales Created Successfully");
      warnOfNewGoods(bill);
      dispatch(warnOfDearerGoods(bill));
      void nameLeftGoods(bill);
      return viewPath(type, id);
    },
  });
  const { create } = familyOf(type).titles;
  return <VoucherForm title={create} page={page} editor={editor} offersPreview={type === "sales_invoice"} />;
}

export function VoucherCreatePage(props: CreatePageProps) {
  const sourceId = Number(useSearchParams()[0].get("convert")) || null;
  return <NewVoucherForm key={sourceId} {...props} sourceId={sourceId} />;
}
