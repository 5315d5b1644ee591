import { Navigate, useLocation } from "react-router";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { Loaded } from "#ui/core/kit/states.tsx";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { paymentKinds, paymentListPath, useRoutePaymentType } from "#ui/parties/index.ts";
import { PaymentForm, paymentValuesOf } from "./PaymentForm.tsx";
import { shownPayment } from "./store.ts";

export default function PaymentEditPage() {
  const type = useRoutePaymentType();
  const paymentId: number | undefined = useLocation().state?.paymentId;
  const query = useQuery(shownPayment, paymentId ?? skip);
  const payment = query.data;

  if (!paymentId || payment === null) return <Navigate to={paymentListPath(type)} replace />;
  if (!payment) {
    return (
      <Page title={paymentKinds[type].title}>
        <Loaded query={query}>{() => null}</Loaded>
      </Page>
    );
  }
  // The form starts afresh when the payment itself has changed under it.
  const version = JSON.stringify(paymentValuesOf(payment));
  return <PaymentForm key={version} type={payment.type} paymentNumber={payment.payment_number} payment={payment} />;
}
