import { useEffect, useEffectEvent, useRef } from "react";
import { errorMessage } from "#shared/errors.ts";
import { confirmDiscard, confirmLeave } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useNavigateFromHere } from "#ui/core/routing/useNavigateFromHere.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { reserveNumber, submitMembership } from "./actions.ts";
import { SaleForm } from "./form/SaleForm.tsx";
import { useSaleEditor } from "./form/useSaleEditor.ts";
import { hasContent, newSale } from "./sale.ts";

export default function CreateMembershipPage() {
  const dispatch = useAppDispatch();
  const navigate = useNavigateFromHere();
  const editor = useSaleEditor(newSale);
  const { sale, change } = editor;
  const hasEnded = useRef(false);
  useNavigationGuard(() => !hasEnded.current && hasContent(sale), confirmLeave);

  const takeNumber = useEffectEvent(async () => {
    const reserved = await dispatch(reserveNumber());
    change((held) => ({ ...held, subscription_number: held.subscription_number || reserved }));
  });
  useEffect(() => void takeNumber().catch((error) => notify.error(errorMessage(error))), []);

  async function end(path: string) {
    hasEnded.current = true;
    await navigate(path, { replace: true });
  }

  async function save() {
    if (hasEnded.current) return;
    const billId = await dispatch(submitMembership(sale));
    notify.success("Subscription created successfully");
    await end(`/subscription/allInvoices/${billId}`);
  }

  async function cancel() {
    if (!hasContent(sale) || (await confirmDiscard())) await end("/subscription/index");
  }

  return <SaleForm title="Create Membership" editor={editor} onSave={save} onCancel={cancel} onEscape={cancel} />;
}
