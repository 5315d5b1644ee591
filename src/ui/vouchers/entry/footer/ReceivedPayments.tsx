import { Button, Group, Table } from "@mantine/core";
import { IconDeviceFloppy, IconPencil, IconTrash } from "@tabler/icons-react";
import { useState } from "react";
import { formatDate } from "#shared/dates.ts";
import { sumMoney, toPaise } from "#shared/money.ts";
import type { VoucherGraph, VoucherPaymentRow } from "#shared/records/index.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { AmountInput } from "../parts.tsx";

const options = { logAs: "Error while update payment", changes: ["voucher", "payment"] } as const;

const updatePartialPayment = asyncAction(
  "voucherEntity/updatePartialPayment",
  ({ id, amount }: VoucherPaymentRow) => dataOf(api.updatePartialPayment({ id, amount })),
  options,
);

const deletePartialPayment = asyncAction(
  "voucherEntity/deletePartialPayment",
  ({ payment_id, voucher_id }: VoucherPaymentRow) => dataOf(api.deleteVoucherPayment({ payment_id, voucher_id })),
  options,
);

/** A change here is stored at once, so it is held against the stored total and not the one on the form. */
function ReceivedPaymentsDialog({ voucher, onClose }: { voucher: VoucherGraph; onClose(): void }) {
  const dispatch = useAppDispatch();
  const isStaff = useAppSelector(selectIsStaff);
  const { run } = useBusy();
  const [edited, setEdited] = useState<VoucherPaymentRow>();

  function takeAmount(row: VoucherPaymentRow): boolean {
    const sum = sumMoney(voucher.payments.map(({ id, amount }) => (id === row.id ? row.amount : amount)));
    const fits = toPaise(sum) <= toPaise(voucher.grand_total);
    if (fits) setEdited(row);
    else notify.error("Amount exceeds the remaining balance.");
    return fits;
  }

  const save = (row: VoucherPaymentRow) =>
    run(async () => {
      if (toPaise(row.amount) <= 0) throw new Error("please enter the  valid amount");
      await dispatch(updatePartialPayment(row)).unwrap();
      onClose();
    });

  async function remove(row: VoucherPaymentRow) {
    if (
      !(await confirm({ title: "Delete", message: "Are you sure want to delete?", confirmLabel: "Yes", danger: true }))
    )
      return;
    await dispatch(deletePartialPayment(row)).unwrap();
    onClose();
  }

  return (
    <Dialog title="Received Payments" size={560} onClose={onClose}>
      <Table highlightOnHover>
        <Table.Thead>
          <Table.Tr>
            <Table.Th>{translate("DATE")}</Table.Th>
            <Table.Th>{translate("Payment#")}</Table.Th>
            <Table.Th ta="right" w={140}>
              {translate("Amount")}
            </Table.Th>
            <Table.Th ta="right">{translate("Actions")}</Table.Th>
          </Table.Tr>
        </Table.Thead>
        <Table.Tbody>
          {voucher.payments.map((row) => (
            <Table.Tr key={row.id}>
              <Table.Td>{formatDate(row.created_at)}</Table.Td>
              <Table.Td>{row.payment?.payment_number}</Table.Td>
              <Table.Td ta="right">
                {edited?.id === row.id ? (
                  <AmountInput
                    size="xs"
                    autoFocus
                    aria-label={translate("Amount")}
                    value={edited.amount}
                    onChange={(amount) => takeAmount({ ...row, amount })}
                    onKeyDown={(event) => event.key === "Enter" && save(edited)}
                  />
                ) : (
                  <PriceText fixed price={row.amount} />
                )}
              </Table.Td>
              <Table.Td>
                <Group gap={2} justify="flex-end" wrap="nowrap">
                  {edited?.id === row.id ? (
                    <IconButton label="Save" icon={IconDeviceFloppy} onClick={() => save(edited)} />
                  ) : (
                    <IconButton label="Edit" icon={IconPencil} onClick={() => setEdited(row)} />
                  )}
                  {!isStaff && <IconButton label="Delete" icon={IconTrash} color="red" onClick={() => remove(row)} />}
                </Group>
              </Table.Td>
            </Table.Tr>
          ))}
        </Table.Tbody>
      </Table>
    </Dialog>
  );
}

/** The payments already recorded on an edited voucher. */
export function ReceivedPayments({ voucher }: { voucher: VoucherGraph }) {
  const [isOpen, setOpen] = useState(false);
  if (voucher.payments.length === 0) return null;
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
