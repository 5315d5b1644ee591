/*
 * Opens the payment form on a recorded payment, whose id comes in the location state. While the
 * payment loads, the page shows the query's progress under the usual title.
 */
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
  const opened = useRecordToEdit(query);
  // The open form keeps its fields, but follows what the payment settles by now. It stands even if that is deleted.
  const payment = opened && (query.data ?? opened);

  // Replacing the history entry keeps the Back button from landing here again, only to be sent
  // away once more.
  if (!paymentId || opened === null) return <Navigate to={paymentListPath(type)} replace />;
  if (!payment) {
    return (
      <Page title={paymentKinds[type].title}>
        <Loaded query={query}>{() => null}</Loaded>
      </Page>
    );
  }
  // The type comes from the payment itself, not from the route. The key gives each payment a form
  // of its own.
  return <PaymentForm key={paymentId} type={payment.type} paymentNumber={payment.payment_number} payment={payment} />;
}
