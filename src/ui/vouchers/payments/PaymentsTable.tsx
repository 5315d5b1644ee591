import { Text } from "@mantine/core";
import { IconCheck, IconPencil, IconTrash } from "@tabler/icons-react";
import { useRef, useState } from "react";
import type { VoucherGraph } from "#shared/records/index.ts";
import { toPaise } from "#shared/values/money.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { without } from "#ui/core/kit/fields/edits.ts";
import { BillFigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { actionsColumn, dateColumn, moneyColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { readPayment } from "#ui/parties/index.ts";
import { correctionFits } from "./rules.ts";

type Payment = VoucherGraph["payments"][number];

/** A payment of 0 sets the voucher off against another: no money came or went, as its reference says. */
const nameOf = ({ payment }: Payment) => (payment?.amount === 0 ? payment.reference_number : payment?.payment_number);

interface PaymentsTableProps {
  voucher: VoucherGraph;
  readOnly?: boolean;
  /** What these two throw is shown. */
  onCorrect(corrected: Payment): Promise<void>;
  onDelete(payment: Payment): Promise<void>;
}

/** The table shows only the part of a payment that went to its voucher, but deleting takes all of it away. */
function WholePayment({ amount, otherVouchers }: { amount: number; otherVouchers: (string | undefined)[] }) {
  return (
    <Text mt="xs">
      {translate("The whole payment goes:")} <PriceText fixed price={amount} />
      {otherVouchers.length > 0 && `, ${translate("also from")} ${otherVouchers.filter(Boolean).join(", ")}`}
    </Text>
  );
}

/** The payments recorded on a voucher, each of which can be corrected in place or, except by staff, deleted. */
export function PaymentsTable({ voucher, readOnly, onCorrect, onDelete }: PaymentsTableProps) {
  const isStaff = useAppSelector(selectIsStaff);
  const { run, isRunning } = useBusy();
  const [edited, setEdited] = useState<Payment>();
  const amountField = useRef<HTMLInputElement>(null);
  const isCorrected = voucher.payments.some(({ id, amount }) => id === edited?.id && amount !== edited.amount);
  const mayLeaveRow = useNavigationGuard(
    () => (isCorrected || Boolean(amountField.current?.dataset.refused)) && !isRunning(edited),
  );
  // A further payment may settle the voucher while one is being corrected.
  const isLocked = readOnly && !isCorrected;

  /** Turns to another payment, or to none, unless the user goes on with the present one. */
  async function edit(row?: Payment): Promise<boolean> {
    if (edited) requireTakenTexts(amountField.current?.closest("tr"));
    const mayLeave = await mayLeaveRow();
    if (mayLeave) setEdited(row);
    return mayLeave;
  }

  const save = (corrected: Payment) =>
    run(async () => {
      requireTakenTexts(amountField.current?.closest("tr"));
      await onCorrect(corrected);
      setEdited(without(corrected));
    }, corrected);

  async function remove(payment: Payment) {
    // The dialog may close with the deletion.
    if (payment.id !== edited?.id && !(await edit())) return;
    const whole = await readPayment(payment.payment_id);
    const others = whole?.voucher_payment.filter(({ voucher_id }) => voucher_id !== payment.voucher_id) ?? [];
    const message = (
      <>
        {translate("Are you sure want to delete?")}
        {whole && toPaise(whole.amount) > toPaise(payment.amount) && (
          <WholePayment amount={whole.amount} otherVouchers={others.map(({ voucher }) => voucher?.voucher_number)} />
        )}
      </>
    );
    if (await confirm({ title: "Delete", message, confirmLabel: "Yes", danger: true })) await onDelete(payment);
  }

  function amountCell(row: Payment) {
    if (isLocked || edited?.id !== row.id) return <PriceText fixed price={row.amount} />;
    return (
      <BillFigureInput
        notation="money"
        ref={amountField}
        size="xs"
        my={-4}
        autoFocus
        aria-label={translate("Amount")}
        value={edited.amount}
        error={!correctionFits(voucher, edited)}
        onChange={(amount) => setEdited({ ...row, amount })}
        onKeyDown={(event) => event.key === "Enter" && save(edited)}
      />
    );
  }

  const buttons = (row: Payment) => (
    <>
      {edited?.id === row.id ? (
        <IconButton key="save" label="Save" icon={IconCheck} onClick={() => save(edited)} />
      ) : (
        <IconButton key="edit" label="Edit" icon={IconPencil} onClick={() => edit(row)} />
      )}
      {!isStaff && <IconButton label="Delete" icon={IconTrash} color="red" onClick={() => remove(row)} />}
    </>
  );

  // The cells close over the edit under way, and a voucher has few payments: these columns are made with each drawing.
  const table = useTable(voucher.payments, [
    dateColumn<Payment>("DATE", (row) => row.payment?.payment_date || row.created_at),
    textColumn<Payment>("Payment#", nameOf),
    moneyColumn<Payment>("Amount", (row) => row.amount, { width: 140, cell: amountCell }),
    ...(isLocked ? [] : [actionsColumn(buttons, "Actions")]),
  ]);
  return <DataTable label="Received Payments" table={table} pageSize={100} />;
}
