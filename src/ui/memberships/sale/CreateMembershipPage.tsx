/*
 * Sells a new membership through the shared sale form. A number is reserved once the page is up,
 * and a finished save answers the path of the first bill.
 */
import { useEffect, useEffectEvent } from "react";
import { errorMessage } from "#shared/errors.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { reserveNumber, submitMembership } from "./actions.ts";
import { SaleForm } from "./form/SaleForm.tsx";
import { useSaleEditor } from "./form/useSaleEditor.ts";
import { newSale } from "./sale.ts";

export default function CreateMembershipPage() {
  const dispatch = useAppDispatch();
  const editor = useSaleEditor(newSale);
  const { sale, change } = editor;

  const takeNumber = useEffectEvent(async () => {
    const reserved = await dispatch(reserveNumber());
    // The reservation takes a while, so this works on the sale as it is by then: a number typed
    // meanwhile stays, and the reserved one is dropped.
    change((held) => ({ ...held, subscription_number: held.subscription_number || reserved }));
  });
  useEffect(() => void takeNumber().catch((error) => notify.error(errorMessage(error))), []);

  async function save() {
    const saved = await dispatch(submitMembership(sale));
    if (!saved) return;
    notify.success("Subscription created successfully");
    return `/subscription/allInvoices/${saved.billId}`;
  }

  return <SaleForm isNew title="Create Membership" editor={editor} onSave={save} />;
}
