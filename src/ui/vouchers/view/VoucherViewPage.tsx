import { useMemo, useState } from "react";
import { useLocation, useNavigate, useParams } from "react-router";
import { isFlagOn } from "#shared/flags.ts";
import type { SubscriptionVoucherRecord, VoucherGraph } from "#shared/records/index.ts";
import { paymentStatus, type VoucherType, voucherTypeLabel } from "#shared/voucherTypes.ts";
import { PaymentStatusBadge } from "#ui/core/kit/figures/PaymentStatusBadge.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { FailedState, LoadingState } from "#ui/core/kit/states.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { type Query, skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { InvoicePreview } from "#ui/invoices/index.ts";
import { familyOf, listPath } from "../families.ts";
import { VoucherPaymentsDialog } from "../payments/VoucherPaymentsDialog.tsx";
import { storedVoucher } from "../sale/queries.ts";
import { ActionBar } from "./ActionBar.tsx";
import { membershipBill, withMembership } from "./membershipBill.ts";
import { shownServiceInvoice } from "./serviceInvoices.ts";
import { voucherReservation, withReservation } from "./slotInvoice.ts";
import classes from "./VoucherViewPage.module.css";
import { type ViewState, withPrintedAddresses } from "./viewedVoucher.ts";
import { WhatsAppBanner } from "./WhatsAppBanner.tsx";

/** A service invoice is the server's; the copy stored here stands in while the server does not answer. */
function useViewedVoucher(id: number, isServiceInvoice = false): Query<VoucherGraph> {
  const stored = useQuery(storedVoucher, id);
  const isService = isServiceInvoice || isFlagOn(stored.data?.is_service);
  const service = useQuery(shownServiceInvoice, isService ? id : skip);
  return isService ? { ...service, data: service.data ?? stored.data } : stored;
}

function StatusBadge({ voucher }: { voucher: VoucherGraph }) {
  if (!familyOf(voucher.type).takesPayment) return null;
  return <PaymentStatusBadge status={paymentStatus(voucher.grand_total, voucher.paid_amount)} />;
}

interface ShownVoucherProps {
  voucher: VoucherGraph;
  /** Its link to a membership, if it is the bill of one. */
  link: SubscriptionVoucherRecord | null | undefined;
  onBack(): void;
}

function ShownVoucher({ voucher, link, onBack }: ShownVoucherProps) {
  const settings = useSettings();
  const { data: reservation } = useQuery(voucherReservation, isFlagOn(voucher.is_slot) ? voucher.id : skip);
  const printed = useMemo(
    () => withReservation(withMembership(withPrintedAddresses(voucher), link), reservation),
    [voucher, link, reservation],
  );
  const [previewChosen, setPreviewChosen] = useState<boolean>();
  const [isPaying, setPaying] = useState(false);
  const isPreview = previewChosen ?? isFlagOn(voucher.is_invoice_preview);

  function startPreview() {
    setPreviewChosen(true);
    notify.info("Preview mode - Click 'Send Invoice' to send via WhatsApp");
  }

  const title = `${translate(voucherTypeLabel(voucher.type))} : ${voucher.voucher_number}`;
  return (
    <Page
      title={isPreview ? voucher.voucher_number : title}
      beside={!isPreview && <StatusBadge voucher={voucher} />}
      onBack={onBack}
    >
      {isPreview ? (
        <WhatsAppBanner voucher={voucher} onDone={() => setPreviewChosen(false)} />
      ) : (
        <ActionBar
          voucher={voucher}
          printed={printed}
          membershipId={link?.subscription_id}
          onSend={startPreview}
          onPayments={() => setPaying(true)}
          onDeleted={onBack}
        />
      )}
      <div className={classes.document}>
        <InvoicePreview voucher={printed} settings={settings} />
        {isPreview && <div className={classes.ribbon}>{translate("Draft")}</div>}
      </div>
      {isPaying && <VoucherPaymentsDialog voucher={voucher} onClose={() => setPaying(false)} />}
    </Page>
  );
}

/** A voucher of any family as its printed document, with all that can be done with it. */
export function VoucherViewPage({ type }: { type: VoucherType }) {
  const navigate = useNavigate();
  const id = Number(useParams().id);
  const { returnTo = listPath(type), isServiceInvoice }: ViewState = useLocation().state ?? {};
  const { data: voucher, error, refresh } = useViewedVoucher(id, isServiceInvoice);
  const link = useQuery(membershipBill, isFlagOn(voucher?.is_subscription) ? id : skip);
  const back = () => navigate(returnTo);

  if (voucher && (link.data !== undefined || !link.loading))
    return <ShownVoucher key={id} voucher={voucher} link={link.data} onBack={back} />;
  return (
    <Page title={familyOf(type).titles.manage} onBack={back}>
      {error ? <FailedState message={error} onRetry={refresh} /> : <LoadingState />}
    </Page>
  );
}
