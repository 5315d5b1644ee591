/*
 * Opens a payment form for the type that the route names. The type is also the key, so a change of
 * type mounts a new form instead of carrying typed values over.
 */
import type { PaymentType } from "#shared/voucherTypes.ts";
import { PaymentForm } from "./PaymentForm.tsx";
import { useRoutePaymentType } from "./paymentKinds.ts";
import { usePaymentNumber } from "./usePaymentNumber.ts";

function NewPayment({ type }: { type: PaymentType }) {
  return <PaymentForm type={type} paymentNumber={usePaymentNumber(type)} />;
}

export default function PaymentCreatePage() {
  const type = useRoutePaymentType();
  return <NewPayment key={type} type={type} />;
}
