/*
 * Records a new payment or edits an existing one, and divides its amount among the party's open
 * invoices. The form holds the raw input, and `useSettlement` works out the invoice rows from it
 * on each render. The table, the remaining balance and the saved payload are derived from those
 * same rows, so what is saved is what is shown. Ticking in the table writes back to the form as
 * `ticked`, together with the amount at that moment. Saving validates first, then asks for
 * confirmations, then dispatches a create or an update.
 */
import { Group, Paper, SimpleGrid, Stack, Text, TextInput } from "@mantine/core";
import { type UseFormReturnType, useForm } from "@mantine/form";
import { useRef } from "react";
import type { PaymentType } from "#shared/documents/voucherTypes.ts";
import type { PaymentAllocation, PaymentGraph, PaymentMode } from "#shared/records/index.ts";
import { localDay, today } from "#shared/time/dates.ts";
import { toNumber, toPaise } from "#shared/values/money.ts";
import { CustomAttributeFields } from "#ui/attributes/index.ts";
import { useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { advice } from "#ui/core/kit/fields/advice.tsx";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { MoneyInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { FormActions, useFormPage } from "#ui/core/kit/page/formPages.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { useFormKeys } from "#ui/core/kit/page/useFormKeys.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import {
  confirmDay,
  confirmDirection,
  createPaymentParty,
  PartyBalance,
  type PartyChoice,
  PartyPicker,
  PaymentModeSelect,
  paymentKinds,
  paymentListPath,
  remainderOf,
  resettle,
  settlementPayload,
  settlementRows,
  updatePayment,
} from "#ui/parties/index.ts";
import { SettleInvoicesTable } from "./SettleInvoicesTable.tsx";
import { openVouchers } from "./store.ts";

interface PaymentValues {
  party: PartyChoice | null;
  amount: number | string;
  mode: PaymentMode;
  /** Null until it is chosen: a payment is dated when it is saved. */
  payment_date: string | null;
  reference_number: string;
  /**
   * Kept as text, with "{}" where the payment has no attributes.
   */
  custom_attributes: string;
  /** What the user ticked, and at which amount; null while an edited payment goes on settling what it did. */
  ticked: { amount: number | string; allocations: PaymentAllocation[] } | null;
}

/**
 * These values are also what later changes are measured against. A recorded payment without a date
 * takes the day it was created, and a new one starts with an empty amount, which the rules refuse
 * until a sum above zero is typed.
 */
function paymentValuesOf(payment?: PaymentGraph): PaymentValues {
  const party = payment?.party;
  return {
    party: party ? { id: party.id, name: party.name, phone_number: party.phone_number } : null,
    amount: payment?.amount ?? "",
    mode: payment?.mode ?? "cash",
    payment_date: payment ? localDay(payment.payment_date || payment.created_at) : null,
    reference_number: payment?.reference_number ?? "",
    custom_attributes: payment?.custom_attributes || "{}",
    ticked: null,
  };
}

/**
 * The messages are translated when a rule runs, so they come in the language in use at that time.
 */
const rules = {
  party: (party: PartyChoice | null) => (party ? null : translate("Please select the party")),
  amount: (amount: number | string) => (toPaise(amount) > 0 ? null : translate("Please enter the amount")),
};

/** The invoices that the payment can settle, with what goes to each. */
function useSettlement(type: PaymentType, { party, amount, ticked }: PaymentValues, payment?: PaymentGraph) {
  // What the payment settles according to the record, empty for a new one. The ids go along with
  // the query, so that it knows the invoices this payment is already on.
  const stored = payment?.voucher_payment.map(({ voucher_id, amount }) => ({ id: voucher_id, amount })) ?? [];
  const ids = stored.map(({ id }) => id);
  const query = useQuery(openVouchers, party ? { party_id: party.id, payment_type: type, ids } : skip);
  const rowsWith = (chosen: PaymentAllocation[]) => settlementRows(type, query.data ?? [], stored, chosen);
  // The allocations to start from and the amount they were made for: the user's ticks if there are
  // any, else what is stored.
  const settled = ticked ?? { amount: payment?.amount, allocations: stored };
  // Compared as paise, because the field may hold a string where the record has a number.
  const isSameAmount = toPaise(amount) === toPaise(settled.amount);
  // Allocations fit only the amount they were made for, so another amount has them worked out anew
  // by `resettle`. Typing does not overwrite the starting point: going from 500 to 300 and back to
  // 500 brings the first allocations back unchanged.
  const rows = rowsWith(isSameAmount ? settled.allocations : resettle(amount, rowsWith([]), settled.allocations));
  return { query, rows };
}

/** Amount and allocations are saved only if the user changed either, since others may have changed them meanwhile. */
function changesOf(opened: PaymentValues, values: PaymentValues, settlement: ReturnType<typeof settlementPayload>) {
  const changed = changedFields(opened, values, ["amount", "ticked"]);
  // The party cannot be changed in an edit, and the amount goes out through the settlement, so
  // neither is passed on from here.
  const { party: _party, amount: _amount, ticked, ...changes } = changed;
  // `ticked` may be among the changes and still be null, as when just the amount was typed, so the
  // test is for undefined and not for a truthy value.
  return { ...changes, ...(ticked !== undefined && settlement) };
}

interface PaymentFormProps {
  type: PaymentType;
  paymentNumber: string | undefined;
  /** The payment to edit; without one, a new payment is recorded. */
  payment?: PaymentGraph;
}

interface PaymentFieldsProps extends PaymentFormProps {
  form: UseFormReturnType<PaymentValues>;
  hasOpenBills: boolean;
}

function PaymentFields({ form, hasOpenBills, type, paymentNumber, payment }: PaymentFieldsProps) {
  const amountField = useRef<HTMLInputElement>(null);
  const usualDay = useToday();
  const { party, amount } = form.values;
  // The effect of the recorded payment on the party's balance, from the stored amount and not the
  // typed one: 500 received gives -500, 500 paid out gives 500.
  const own = type === "payment_in" ? -toNumber(payment?.amount) : toNumber(payment?.amount);
  const balance = advice(<PartyBalance party={party} own={own} evenIfNone={hasOpenBills} />);

  // An existing payment shows its party read-only and starts in the amount field. A new one starts
  // in the party picker, and choosing a party moves the focus on to the amount.
  return (
    <SimpleGrid cols={3} verticalSpacing="sm">
      {payment ? (
        <TextInput
          label={translate("Party")}
          {...balance}
          variant="filled"
          readOnly
          tabIndex={-1}
          value={party?.name ?? ""}
          error={form.errors.party}
        />
      ) : (
        <PartyPicker
          label={translate("Party")}
          {...balance}
          withAsterisk
          clearable
          autoFocus
          value={party}
          error={form.errors.party}
          onChange={(chosen) => {
            // The ticks name invoices of the previous party, so they must go in the same step as
            // the party changes.
            form.setValues({ party: chosen, ticked: null });
            if (chosen) amountField.current?.focus();
          }}
        />
      )}
      <MoneyInput
        ref={amountField}
        label={translate("Payment Amount")}
        withAsterisk
        autoFocus={payment !== undefined}
        value={amount}
        error={form.errors.amount}
        onChange={(typed) => form.setFieldValue("amount", typed)}
      />
      <PaymentModeSelect withAsterisk {...form.getInputProps("mode")} />
      <TextInput
        label={translate(type === "payment_in" ? "Payment in Number" : "Payment out Number")}
        placeholder={translate("Enter Payment No")}
        variant="filled"
        readOnly
        tabIndex={-1}
        value={paymentNumber ?? ""}
      />
      <DateField
        label={translate("Payment Date")}
        placeholder={translate("Select Date")}
        value={form.values.payment_date}
        usual={usualDay}
        onChange={(day) => form.setFieldValue("payment_date", day)}
      />
      <TextInput label={translate("Reference Number")} {...form.getInputProps("reference_number")} />
    </SimpleGrid>
  );
}

export function PaymentForm({ type, paymentNumber, payment }: PaymentFormProps) {
  const dispatch = useAppDispatch();
  const form = useForm<PaymentValues>({ initialValues: paymentValuesOf(payment), validate: rules });
  // Party, amount and ticks are taken out of `details`, because they are saved in another shape:
  // as `party_id` and through the settlement.
  const { party, amount, ticked: _, ...details } = form.values;
  const { query, rows } = useSettlement(type, form.values, payment);
  // An edit that was saved without its invoices would take the payment off them.
  const awaitsInvoices = payment !== undefined && !query.data;
  const settlement = settlementPayload(amount, rows);
  const settlesNone = settlement.selectedVoucher.length === 0;

  // Only a new payment is reported as dirty. `save` is a function declaration, so it can be passed
  // here before the place where it stands.
  const page = useFormPage({ isDirty: !payment && form.isDirty(), exit: paymentListPath(type), onSave: save });
  useFormKeys({ onSave: page.save, onCancel: page.cancel });

  // Gives true only after a successful save. A refused check or confirmation gives undefined, and
  // a failed request throws through `unwrap`, so the success message is not reached.
  async function save() {
    // The invoices are checked here as well as on the button, since the keyboard shortcut also
    // leads to a save. Validation comes before the questions, so nobody confirms a form that
    // cannot be saved.
    if (awaitsInvoices || form.validate().hasErrors || !party) return;
    // Asked for a new payment that goes to no invoice, where no ticked bill bears out its
    // direction.
    if (!payment && settlesNone && !(await confirmDirection(party.id, type, amount))) return;
    // The day is confirmed only if the user changed it; an untouched date of an old payment raises
    // no question.
    if (form.isDirty("payment_date") && !(await confirmDay(details.payment_date))) return;
    if (payment) {
      // The initial values are those from when the form opened, even if the payment has been
      // loaded again since, so only the user's own edits count as changes.
      const changes = changesOf(form.getInitialValues(), form.values, settlement);
      await dispatch(updatePayment({ id: payment.id, changes })).unwrap();
    } else {
      // Read at the time of saving, so a form left open past midnight gets the new day.
      const payment_date = details.payment_date ?? today();
      const keys = { type, party_id: party.id, payment_number: paymentNumber };
      // The order matters: `details` still holds a `payment_date` that may be null, and the one
      // given last replaces it.
      await dispatch(createPaymentParty({ ...details, ...settlement, ...keys, payment_date })).unwrap();
    }
    notify.success(payment ? "Payment updated successfully" : "Payment created successfully");
    return true;
  }

  const actions = <FormActions page={page} isReady={!awaitsInvoices} />;

  // The hint to tick bills appears for incoming payments alone, once there is an amount and there
  // are bills but none is settled. The table's ticks are stored with the current amount, which
  // `useSettlement` needs to tell whether they still fit.
  return (
    <Page title={payment ? paymentKinds[type].title : paymentKinds[type].form.title} actions={actions} leadsOn>
      <Paper withBorder p="md">
        <Stack gap="sm">
          <PaymentFields
            form={form}
            hasOpenBills={rows.length > 0}
            type={type}
            paymentNumber={paymentNumber}
            payment={payment}
          />
          <CustomAttributeFields
            resource="payment"
            cols={3}
            value={details.custom_attributes}
            onChange={(text) => form.setFieldValue("custom_attributes", text)}
          />
        </Stack>
      </Paper>
      <Group role="status" justify="flex-end" gap="xs" px="sm">
        {type === "payment_in" && toPaise(amount) > 0 && rows.length > 0 && settlesNone && (
          <Text mr="auto">{translate("Tick the bills that this pays.")}</Text>
        )}
        <Text c="dimmed">{translate("Balance Amount")} :</Text>
        <PriceText fixed price={remainderOf(amount, rows)} fz="lg" fw={600} />
      </Group>
      <SettleInvoicesTable
        amount={amount}
        rows={rows}
        query={query}
        onChange={(allocations) => form.setFieldValue("ticked", { amount, allocations })}
      />
    </Page>
  );
}
