import { Navigate, useLocation } from "react-router";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { Loaded } from "#ui/core/kit/states.tsx";
import { useRecordToEdit } from "#ui/core/kit/useRecordToEdit.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { paymentKinds, paymentListPath, useRoutePaymentType } from "#ui/parties/index.ts";
import { PaymentForm } from "./PaymentForm.tsx";
import { shownPayment } from "./store.ts";

export default function PaymentEditPage() {
  const type = useRoutePaymentType();
  const paymentId: number | undefined = useLocation().state?.paymentId;
  const query = useQuery(shownPayment, paymentId ?? skip);
  const hasOpened = useRecordToEdit(query) !== undefined;
  // The open form keeps its fields, but follows what the payment settles by now.
  const payment = query.data;

  if (!paymentId || payment === null) return <Navigate to={paymentListPath(type)} replace />;
  if (!payment || !hasOpened) {
    return (
      <Page title={paymentKinds[type].title}>
        <Loaded query={query}>{() => null}</Loaded>
      </Page>
    );
  }
  return <PaymentForm key={paymentId} type={payment.type} paymentNumber={payment.payment_number} payment={payment} />;
}
