/*
 * Opens a blank payment form for the type that the route gives. The key starts a new form when
 * that type changes.
 */
import type { PaymentType } from "#shared/documents/voucherTypes.ts";
import { usePaymentNumber, useRoutePaymentType } from "#ui/parties/index.ts";
import { PaymentForm } from "./PaymentForm.tsx";

function NewPayment({ type }: { type: PaymentType }) {
  return <PaymentForm type={type} paymentNumber={usePaymentNumber(type)} />;
}

export default function PaymentCreatePage() {
  const type = useRoutePaymentType();
  return <NewPayment key={type} type={type} />;
}
