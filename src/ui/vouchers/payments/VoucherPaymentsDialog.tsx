import { Button, Stack, Text } from "@mantine/core";
import { IconPlus } from "@tabler/icons-react";
import { useState } from "react";
import type { VoucherGraph } from "#shared/records/index.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { AddPaymentForm } from "./AddPaymentForm.tsx";
import { type NewPayment, type PaymentActions, voucherPayments } from "./actions.ts";
import { PaymentsTable } from "./PaymentsTable.tsx";
import { balanceOf } from "./rules.ts";

interface VoucherPaymentsDialogProps {
  voucher: VoucherGraph;
  actions?: PaymentActions;
  onClose(): void;
}

/** Takes further payments on the voucher in view, and lists those that it has. */
export function VoucherPaymentsDialog({ voucher, actions = voucherPayments, onClose }: VoucherPaymentsDialogProps) {
  const dispatch = useAppDispatch();
  const [isAdding, setAdding] = useState(false);
  const balance = balanceOf(voucher);

  async function add(payment: NewPayment) {
    await dispatch(actions.add(voucher, payment));
    setAdding(false);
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
          <MetricCard label="Balance Amount" value={<PriceText fixed price={actions.shownBalance(balance)} />} />
        </SummaryStrip>
        {balance > 0 &&
          (isAdding ? (
            <AddPaymentForm voucher={voucher} onAdd={add} />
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
          readOnly={actions.isLocked(voucher)}
          onCorrect={(corrected) => dispatch(actions.correct(voucher, corrected))}
          onDelete={(payment) => dispatch(actions.remove(payment))}
        />
      </Stack>
    </Dialog>
  );
}
