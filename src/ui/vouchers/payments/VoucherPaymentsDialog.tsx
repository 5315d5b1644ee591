import { Button, Stack, Text } from "@mantine/core";
import { IconPlus } from "@tabler/icons-react";
import { useState } from "react";
import { isFlagOn } from "#shared/flags.ts";
import type { VoucherGraph, VoucherPaymentRow } from "#shared/records/index.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { AddPaymentForm } from "./AddPaymentForm.tsx";
import { correctPayment, deleteVoucherPartialPayment } from "./actions.ts";
import { PaymentsTable } from "./PaymentsTable.tsx";
import { balanceOf } from "./rules.ts";

/** Takes further payments on the voucher in view, and lists those that it has. */
export function VoucherPaymentsDialog({ voucher, onClose }: { voucher: VoucherGraph; onClose(): void }) {
  const dispatch = useAppDispatch();
  const [isAdding, setAdding] = useState(false);
  const balance = balanceOf(voucher);

  async function correct(corrected: VoucherPaymentRow) {
    await dispatch(correctPayment(voucher, corrected));
    notify.success("Payment updated successfully");
  }

  async function remove(payment: VoucherPaymentRow) {
    await dispatch(deleteVoucherPartialPayment(payment)).unwrap();
    notify.success("Payment deleted successfully!");
  }

  return (
    <Dialog
      title={`${translate("Payments For")} ${voucher.voucher_number}`}
      size={620}
      closeOnClickOutside={!isAdding}
      onClose={onClose}
    >
      <Stack gap="sm">
        <SummaryStrip>
          <MetricCard label="Total Amount" value={<PriceText fixed price={voucher.grand_total} />} />
          <MetricCard label="Paid Amount" value={<PriceText fixed price={voucher.paid_amount} />} />
          <MetricCard label="Balance Amount" value={<PriceText fixed price={Math.abs(balance)} />} />
        </SummaryStrip>
        {balance > 0 &&
          (isAdding ? (
            <AddPaymentForm voucher={voucher} onAdded={() => setAdding(false)} />
          ) : (
            <Button
              variant="outline"
              style={{ borderStyle: "dashed" }}
              leftSection={<IconPlus size={16} />}
              autoFocus
              data-autofocus
              onClick={() => setAdding(true)}
            >
              {translate("Add Payment")}
            </Button>
          ))}
        <Text fw={600}>{translate("Received Payments")}</Text>
        <PaymentsTable
          voucher={voucher}
          readOnly={balance === 0 || isFlagOn(voucher.is_service)}
          onCorrect={correct}
          onDelete={remove}
        />
      </Stack>
    </Dialog>
  );
}
