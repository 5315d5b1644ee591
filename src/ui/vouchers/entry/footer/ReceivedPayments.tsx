/*
 * Shows what was already paid on a stored voucher as a button with the sum, which opens a dialog
 * to correct or delete single payments. Both go straight to the backend and do not wait for the
 * form to be saved. The dialog closes only after the backend has accepted the change.
 */
import { Button } from "@mantine/core";
import { useState } from "react";
import type { VoucherGraph, VoucherPaymentRow } from "#shared/records/index.ts";
import { toPaise } from "#shared/values/money.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { PaymentsTable } from "../../payments/PaymentsTable.tsx";
import { correctionFits, correctionOf } from "../../payments/rules.ts";

/**
 * Shared by both actions, since a corrected or deleted payment also changes what its voucher has
 * received.
 */
const options = { logAs: "Error while update payment", changes: ["voucher", "payment"] } as const;

/**
 * The argument has the type that correctionOf returns, so a change to its shape there is checked
 * here, too.
 */
const updatePartialPayment = asyncAction(
  "voucherEntity/updatePartialPayment",
  (correction: ReturnType<typeof correctionOf>) => dataOf(api.updatePartialPayment(correction)),
  options,
);

/**
 * Takes the whole row as the table hands it over, but sends only the two ids.
 */
const deletePartialPayment = asyncAction(
  "voucherEntity/deletePartialPayment",
  ({ payment_id, voucher_id }: VoucherPaymentRow) => dataOf(api.deleteVoucherPayment({ payment_id, voucher_id })),
  options,
);

/** A change here is stored at once, so it is held against the stored total and not the one on the form. */
function ReceivedPaymentsDialog({ voucher, onClose }: { voucher: VoucherGraph; onClose(): void }) {
  const dispatch = useAppDispatch();
  const settings = useSettings();

  async function correct(corrected: VoucherPaymentRow) {
    // Compared in paise, so that what is left of a fraction does not pass for an amount. Zero and
    // less are refused, as taking a payment away is the work of the deletion.
    if (toPaise(corrected.amount) <= 0) throw new Error("please enter the  valid amount");
    if (!correctionFits(voucher, corrected)) throw new Error("Please enter valid balance amount");
    // Without unwrap, a failed action would resolve like any other, and the dialog would close as
    // if the correction were stored.
    await dispatch(updatePartialPayment(correctionOf(voucher, corrected, settings))).unwrap();
    onClose();
  }

  async function remove(payment: VoucherPaymentRow) {
    // Nothing has to fit here, as a payment that goes cannot exceed the total. A failure throws
    // before the dialog closes.
    await dispatch(deletePartialPayment(payment)).unwrap();
    onClose();
  }

  return (
    <Dialog title="Received Payments" size={560} onClose={onClose}>
      <PaymentsTable voucher={voucher} onCorrect={correct} onDelete={remove} />
    </Dialog>
  );
}

/** The payments already recorded on an edited voucher. */
export function ReceivedPayments({ voucher }: { voucher: VoucherGraph }) {
  const [isOpen, setOpen] = useState(false);
  // Has to follow the state above, since hooks must run in the same order on every rendering.
  if (voucher.payments.length === 0) return null;
  // The sum is the voucher's own paid_amount and is not added up from the rows. The dialog is
  // mounted only while open, so each opening starts afresh.
  return (
    <>
      <Button size="compact-xs" variant="light" onClick={() => setOpen(true)}>
        {`${translate("RECEIVED")} (${voucher.payments.length}) -\u00a0`}
        <PriceText price={voucher.paid_amount} />
      </Button>
      {isOpen && <ReceivedPaymentsDialog voucher={voucher} onClose={() => setOpen(false)} />}
    </>
  );
}
