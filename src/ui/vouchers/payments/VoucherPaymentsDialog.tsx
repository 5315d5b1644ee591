/*
 * Puts the entry of a further payment and the table of recorded ones into one dialog, and turns
 * what the user does in either into dispatches of the given actions. Adding works on the voucher
 * as passed in, whereas a correction first reads it anew, so that its limit and points rest on the
 * stored figures. The promises go back to the two components, so a rejection reaches them.
 */
import { Text } from "@mantine/core";
import { voucherRules } from "#shared/documents/voucherTypes.ts";
import type { VoucherGraph, VoucherPaymentRow } from "#shared/records/index.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { readVoucher } from "../sale/queries.ts";
import { type PaymentActions, voucherPayments } from "./actions.ts";
import { PaymentsDialog } from "./PaymentsDialog.tsx";
import { PaymentsTable } from "./PaymentsTable.tsx";
import { balanceOf } from "./rules.ts";

interface VoucherPaymentsDialogProps {
  voucher: VoucherGraph;
  /**
   * Left out, `voucherPayments` does the work. Another set replaces the lock and the shown balance
   * along with the writes.
   */
  actions?: PaymentActions;
  onClose(): void;
}

/** Takes further payments on the voucher in view, and lists those that it has. */
export function VoucherPaymentsDialog({ voucher, actions = voucherPayments, onClose }: VoucherPaymentsDialogProps) {
  const dispatch = useAppDispatch();
  const balance = balanceOf(voucher);

  /** Held against the voucher as it is stored, which another correction may just have changed. */
  const correct = async (corrected: VoucherPaymentRow) =>
    dispatch(actions.correct(await readVoucher(voucher.id), corrected));

  return (
    <PaymentsDialog
      title={`${translate("Payments For")} ${voucher.voucher_number}`}
      bill={voucher}
      partyId={voucher.party_id}
      paidBy={voucherRules[voucher.type].settledBy}
      balance={balance}
      shownBalance={actions.shownBalance(balance)}
      onAdd={(payment) => dispatch(actions.add(voucher, payment))}
      onClose={onClose}
    >
      <Text fw={600}>{translate("Received Payments")}</Text>
      <PaymentsTable
        voucher={voucher}
        readOnly={actions.isLocked(voucher)}
        onCorrect={correct}
        onDelete={(payment) => dispatch(actions.remove(payment))}
      />
    </PaymentsDialog>
  );
}
