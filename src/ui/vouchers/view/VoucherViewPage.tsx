/*
 * Shows one stored voucher as its printed document and switches between two modes, an ordinary
 * view with an action bar and a WhatsApp preview with a banner and a draft ribbon. The page reads
 * the id from the route and optional hints from the location's state, then loads the voucher
 * through `useViewedVoucher`. Until there is data it shows a loading or failed state; after that
 * `ShownVoucher` takes over and keeps the mode and the payments dialog in local state. Back, and
 * also a finished deletion, lead to the same return path.
 */
import { useState } from "react";
import { useLocation, useNavigate, useParams } from "react-router";
import { paymentStatus, type VoucherType, voucherTypeLabel } from "#shared/documents/voucherTypes.ts";
import type { VoucherGraph } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { PaymentStatusBadge } from "#ui/core/kit/figures/PaymentStatusBadge.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { FailedState, LoadingState } from "#ui/core/kit/states.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { translate } from "#ui/i18n/index.ts";
import { InvoicePreview } from "#ui/invoices/index.ts";
import { familyOf, layoutViewPath, listPath } from "../families.ts";
import { VoucherPaymentsDialog } from "../payments/VoucherPaymentsDialog.tsx";
import { ActionBar } from "./ActionBar.tsx";
import { useViewedVoucher, type ViewedVoucher } from "./useViewedVoucher.ts";
import classes from "./VoucherViewPage.module.css";
import type { ViewState } from "./viewedVoucher.ts";
import { WhatsAppBanner } from "./WhatsAppBanner.tsx";

function StatusBadge({ voucher }: { voucher: VoucherGraph }) {
  // Families that take no payment, such as orders, have no payment status to show.
  if (!familyOf(voucher.type).takesPayment) return null;
  return <PaymentStatusBadge status={paymentStatus(voucher.grand_total, voucher.paid_amount)} />;
}

interface ShownVoucherProps extends ViewedVoucher {
  onOtherLayouts(): void;
  onBack(): void;
}

function ShownVoucher({ voucher, printed, membershipId, onOtherLayouts, onBack }: ShownVoucherProps) {
  const settings = useSettings();
  // Undefined until the user starts or leaves a preview. Until then the stored flag decides;
  // afterwards the choice wins, so `false` closes the banner even while the stored flag is still
  // set.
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
          membershipId={membershipId}
          onSend={startPreview}
          onPayments={() => setPaying(true)}
          onOtherLayouts={onOtherLayouts}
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
  // The state is null when the page is opened without a link that sets it, hence the empty object.
  // Back then leads to the list of the voucher's own type.
  const { returnTo = listPath(type), isServiceInvoice }: ViewState = useLocation().state ?? {};
  const { data: viewed, error, refresh } = useViewedVoucher(id, isServiceInvoice);
  const back = () => navigate(returnTo);

  function showOtherLayouts() {
    // Whoever came from the list of a whole side finds that list beside the layout.
    const list = (["all_sales", "all_purchase"] as const).find((each) => listPath(each) === returnTo) ?? type;
    void navigate(layoutViewPath(list, id), { state: { isServiceInvoice } satisfies ViewState });
  }

  // Data is checked before the error, so a service invoice that the server failed to deliver still
  // shows its stored copy. The key remounts the view for another id; otherwise a chosen preview or
  // an open payments dialog would carry over to the next voucher.
  if (viewed) return <ShownVoucher key={id} {...viewed} onOtherLayouts={showOtherLayouts} onBack={back} />;
  return (
    <Page title={familyOf(type).titles.manage} onBack={back}>
      {error ? <FailedState message={error} onRetry={refresh} /> : <LoadingState />}
    </Page>
  );
}
