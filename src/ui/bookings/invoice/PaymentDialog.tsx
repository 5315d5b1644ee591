/*
 * Shows the total, paid and balance amounts of a reservation and takes its whole balance as one
 * payment. It opens as a plain dialog; its link, offered only while something is due, turns it
 * into a form. The amount follows from the "received" checkbox rather than from typing, and `pay`
 * records it, has the reservation read again and closes the dialog.
 */
import { Anchor, Checkbox, Group, SimpleGrid, Stack } from "@mantine/core";
import { useState } from "react";
import { subtractMoney } from "#shared/money.ts";
import type { Reservation } from "#shared/records/bookings.ts";
import type { PaymentMode } from "#shared/records/index.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { MoneyInput } from "#ui/core/kit/fields/MoneyInput.tsx";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { PaymentModeSelect } from "#ui/parties/index.ts";
import { isLive } from "../reservations/rows.ts";
import { addReservationPayment } from "../reservations/store.ts";

interface PaymentDialogProps {
  reservation: Reservation;
  /** Reads the reservation again. */
  reload(): Promise<unknown>;
  onClose(): void;
}

/** What is paid of a reservation. It takes the balance of one that is live. */
export function PaymentDialog({ reservation, reload, onClose }: PaymentDialogProps) {
  const dispatch = useAppDispatch();
  const [isAdding, setAdding] = useState(false);
  const [isReceived, setReceived] = useState(false);
  const [payment_mode, setMode] = useState<PaymentMode>("cash");
  const { id, reservation_number, grand_total, paid_amount } = reservation;
  // A total of 1000 with 400 paid leaves 600. Overpayment gives 0 instead of a negative figure,
  // and so does a reservation that is not live.
  const balance = isLive(reservation) ? Math.max(subtractMoney(grand_total, paid_amount), 0) : 0;
  // Stays 0 until the checkbox is ticked, which makes `pay` refuse the form.
  const amount = isReceived ? balance : 0;

  async function pay() {
    if (amount <= 0) throw new Error("Please enter a valid amount");
    // The reservation is read again whether the payment succeeds or fails. On failure the error
    // passes on, so neither the success notice nor `onClose` is reached and the dialog stays open.
    await dispatch(addReservationPayment({ reservation_id: id, paid_amount: amount, payment_mode }))
      .unwrap()
      .finally(reload);
    notify.success("Reservation Payment Successful");
    onClose();
  }

  const title = `${translate("Reservation")} ${reservation_number}`;
  // Shared by both stages, so the figures stay in view while a payment is added.
  const figures = (
    <SimpleGrid cols={3}>
      <Detail label="Total Amount">
        <PriceText fixed price={grand_total} />
      </Detail>
      <Detail label="Paid Amount">
        <PriceText fixed price={paid_amount} />
      </Detail>
      <Detail label="Balance Amount">
        <PriceText fixed price={balance} />
      </Detail>
    </SimpleGrid>
  );

  if (!isAdding) {
    return (
      <Dialog title={title} onClose={onClose}>
        <Stack gap="sm">
          {figures}
          {balance > 0 && (
            <Anchor
              component="button"
              ta="left"
              onClick={() => setAdding(true)}
            >{`+ ${translate("Add Payment")}`}</Anchor>
          )}
        </Stack>
      </Dialog>
    );
  }
  // The amount is read-only: a payment covers the whole balance or is not made.
  return (
    <FormDialog title={title} submitLabel="Add Payment" onSubmit={pay} onClose={onClose}>
      {figures}
      <Checkbox
        label={translate("Mark as received")}
        data-autofocus
        checked={isReceived}
        onChange={() => setReceived(!isReceived)}
      />
      <Group grow gap="sm">
        <MoneyInput label={translate("Amount")} readOnly value={amount} />
        <PaymentModeSelect value={payment_mode} onChange={setMode} />
      </Group>
    </FormDialog>
  );
}
