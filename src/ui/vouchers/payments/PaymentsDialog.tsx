/*
 * Shows what a bill comes to, what is paid and what is open, and takes a further payment while
 * there is a balance. A button gives way to the form, whose payment comes back to `add`; this may
 * ask for a confirmation before it calls the caller's `onAdd`. The amounts are read from the
 * props, so they change only when the caller passes new ones.
 */
import { Button, Stack } from "@mantine/core";
import { IconPlus } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import type { PaymentType } from "#shared/documents/voucherTypes.ts";
import type { VoucherGraph } from "#shared/records/index.ts";
import { subtractMoney } from "#shared/values/money.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { Advice } from "#ui/core/kit/fields/advice.tsx";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import { confirmPaidOnce, PartyBalance } from "#ui/parties/index.ts";
import { AddPaymentForm, type AddPaymentFormProps } from "./AddPaymentForm.tsx";
import type { NewPayment } from "./actions.ts";

interface PaymentsDialogProps extends AddPaymentFormProps {
  title: string;
  /**
   * The bill is both shown and passed to `confirmPaidOnce` as the stored one.
   */
  bill: Pick<VoucherGraph, "id" | "created_at" | "grand_total" | "paid_amount">;
  partyId: number | null | undefined;
  /** Which way the money goes. */
  paidBy: PaymentType;
  /** Stands under "Balance Amount", where that is not the `balance` that can still be paid. */
  shownBalance?: number;
  children?: ReactNode;
  onClose(): void;
}

/** How far a bill of any kind is paid, and the form that takes more while it has a balance. */
export function PaymentsDialog(props: PaymentsDialogProps) {
  // `shownBalance` falls back on `balance`, which must therefore stand before it in this pattern.
  // It reaches only the third card; the form and the party's line go by `balance`.
  const { title, bill, partyId, paidBy, balance, shownBalance = balance, wholeOnly, onAdd, children, onClose } = props;
  // While the form is open, a click outside does not close the dialog, so a slip cannot discard
  // what was typed.
  const [isAdding, setAdding] = useState(false);

  async function add(payment: NewPayment) {
    // With a balance of 500, a payment of 200 leaves 300 open and is put to the user. One of 600
    // would leave -100, and it goes to `onAdd` without the question, as does an amount of 0.
    const leftOpen = subtractMoney(balance, payment.amount);
    const isPayable = payment.amount > 0 && leftOpen >= 0;
    // Declining returns without an error, so nothing is added and the form stays open.
    if (isPayable && !(await confirmPaidOnce(partyId, paidBy, { leftOpen, stored: bill }))) return;
    await onAdd(payment);
    // Reached only after `onAdd` has succeeded. If it throws, the error goes on to the form, which
    // stays.
    setAdding(false);
  }

  return (
    <Dialog title={title} size={620} closeOnClickOutside={!isAdding} onClose={onClose}>
      <Stack gap="sm">
        <SummaryStrip>
          <MetricCard label="Total Amount" value={<PriceText fixed price={bill.grand_total} />} />
          <MetricCard label="Paid Amount" value={<PriceText fixed price={bill.paid_amount} />} />
          <MetricCard label="amountOwed" value={<PriceText fixed price={shownBalance} />} />
        </SummaryStrip>
        <Advice>
          <PartyBalance party={{ id: partyId ?? undefined }} own={paidBy === "payment_in" ? balance : -balance} />
        </Advice>
        {balance > 0 &&
          (isAdding ? (
            <AddPaymentForm balance={balance} wholeOnly={wholeOnly} onAdd={add} />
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
        {children}
      </Stack>
    </Dialog>
  );
}
