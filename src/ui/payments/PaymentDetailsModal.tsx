/*
 * Shows one payment in a dialog, with its party, its custom attributes, the vouchers it settles
 * and what can be done with it. The modal queries the payment by id and hands the loaded record
 * down as a prop, so the parts below work from the same one. Deleting the payment closes the
 * dialog, since `onClose` is passed on as `onDeleted`, while editing leaves for the edit page.
 */
import { Group, SimpleGrid, Stack, Text } from "@mantine/core";
import { IconHistory, IconPencil } from "@tabler/icons-react";
import { useMemo, useState } from "react";
import { useNavigate } from "react-router";
import { attributeTexts } from "#shared/customAttributes.ts";
import type { PaymentGraph } from "#shared/records/index.ts";
import { formatDate } from "#shared/time/dates.ts";
import { DeleteButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { dateColumn, moneyColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { deletePayment, partyTypes, paymentKinds, paymentListPath, paymentModes } from "#ui/parties/index.ts";
import { PaymentEditHistoryModal } from "./PaymentEditHistoryModal.tsx";
import { shownPayment } from "./store.ts";

/**
 * The share of the payment that goes to one voucher; the type is taken from the graph, so it
 * follows any change there.
 */
type Allocation = PaymentGraph["voucher_payment"][number];

/**
 * Date and type are read from the payment, not from the allocation, so they repeat in each row. A
 * payment of 500 that settles bills with 300 and 200 gives two rows that differ in voucher and
 * amount alone.
 */
function SettledPayments({ payment }: { payment: PaymentGraph }) {
  // The columns close over `payment`, so they are built anew when it changes and otherwise stay
  // the same array for `useTable`.
  const columns = useMemo(
    () => [
      dateColumn<Allocation>("DATE", () => payment.payment_date || payment.created_at),
      textColumn<Allocation>("TYPE", () => translate(paymentKinds[payment.type].title)),
      textColumn<Allocation>("VOUCHER ID", (row) => row.voucher_id),
      textColumn<Allocation>("TXN NO", (row) => row.voucher?.voucher_number),
      moneyColumn<Allocation>("AMOUNT", (row) => row.amount),
    ],
    [payment],
  );
  const table = useTable(payment.voucher_payment, columns);
  return <DataTable label="Settled Payments" table={table} empty="There is no more voucher payment" />;
}

/**
 * Staff are limited in two ways: the history and the delete button are not drawn for them at all,
 * while the edit button stays in view and is disabled once the payment's status is "close". For
 * others it is enabled whatever the status.
 */
function PaymentActions({ payment, onDeleted }: { payment: PaymentGraph; onDeleted(): void }) {
  const navigate = useNavigate();
  const isStaff = useAppSelector(selectIsStaff);
  const [showsHistory, setShowsHistory] = useState(false);
  // A paid invoice offers no way to its payments, so a wrong one is put right here, though not by staff.
  const isLocked = isStaff && payment.status === "close";

  // The id travels in the location state, not in the path. The edit page reads it from there and
  // returns to the list when it is absent.
  const edit = () => navigate(`${paymentListPath(payment.type)}/edit`, { state: { paymentId: payment.id } });

  return (
    <Group gap="sm" justify="flex-end">
      {!isStaff && (
        <>
          <ToolButton label="Edit History" icon={IconHistory} onClick={() => setShowsHistory(true)} />
          <DeleteButton
            named
            action={() => deletePayment(payment.id)}
            message="Payment deleted successfully"
            onDeleted={onDeleted}
          />
        </>
      )}
      <ToolButton label="Edit" icon={IconPencil} primary disabled={isLocked} onClick={edit} />
      {showsHistory && <PaymentEditHistoryModal paymentId={payment.id} onClose={() => setShowsHistory(false)} />}
    </Group>
  );
}

function PaymentDetails({ payment, onDeleted }: { payment: PaymentGraph; onDeleted(): void }) {
  const { party } = payment;
  // An empty list hides the whole section, heading included. The name serves as the React key, so
  // it has to be unique within a payment.
  const attributes = attributeTexts(payment.custom_attributes);
  return (
    <Stack>
      <SimpleGrid cols={4} verticalSpacing="sm">
        <Detail label="Name">{party?.name}</Detail>
        <Detail label="Phone">{party?.phone_number}</Detail>
        <Detail label="Type">{labelOf(partyTypes, party?.type)}</Detail>
        <Detail label="Amount">
          <PriceText price={payment.amount} />
        </Detail>
        <Detail label="Payment Mode">{labelOf(paymentModes, payment.mode)}</Detail>
        <Detail label="Payment Date">{formatDate(payment.payment_date)}</Detail>
        {payment.reference_number && <Detail label="Reference Number">{payment.reference_number}</Detail>}
      </SimpleGrid>
      {attributes.length > 0 && (
        <div>
          <Text fw={600}>{translate("Custom Attributes")}</Text>
          {attributes.map(({ name, text }) => (
            <Text key={name}>
              {name} : {text}
            </Text>
          ))}
        </div>
      )}
      <Stack gap="xs">
        <Text fw={600}>{translate("Settled Payments")}</Text>
        <SettledPayments payment={payment} />
      </Stack>
      <PaymentActions payment={payment} onDeleted={onDeleted} />
    </Stack>
  );
}

/**
 * The caller passes the number along with the id, so the title is complete before the payment has
 * loaded. A query that ends without a record shows the empty state instead of the details.
 */
export function PaymentDetailsModal({ id, number, onClose }: { id: number; number: string; onClose(): void }) {
  const query = useQuery(shownPayment, id);
  return (
    <Dialog title={`${translate("Payment")} - #${number}`} size={780} onClose={onClose}>
      <Loaded query={query}>
        {(payment) =>
          payment ? (
            <PaymentDetails payment={payment} onDeleted={onClose} />
          ) : (
            <EmptyState message="No Records Found." />
          )
        }
      </Loaded>
    </Dialog>
  );
}
