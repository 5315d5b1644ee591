/*
 * Three small forms that edit the charge, the payment and the customer of a quick bill. Each fills
 * its form from the `bill` it is given and, on saving, checks the input and closes with a function
 * that makes the change. That function works on the bill it is handed later, not on the one the
 * form was filled from, so lines added in the meantime are kept. Closing without a change means
 * cancelled.
 */
import { NativeSelect, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import { isWalkIn } from "#shared/records/parties.ts";
import { PHONE_PATTERN } from "#shared/values/identifiers.ts";
import { type Amount, formatFixedAmount, subtractMoney, toNumber } from "#shared/values/money.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { MoneyInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { phoneInput } from "#ui/core/kit/fields/inputFilters.ts";
import { optionalMatch } from "#ui/core/kit/fields/rules.ts";
import { translate } from "#ui/i18n/index.ts";
import { type Bill, billTotals, setFields, setPayment } from "#ui/vouchers/index.ts";
import type { Change } from "../engine/actions.ts";
import { posPaymentModes } from "../engine/payment.ts";
import { CHARGE_TYPE } from "./order.ts";

export interface QuickDialogProps {
  bill: Bill;
  /** Given what the dialog changes, or nothing when cancelled. Items may be rung up behind it. */
  onClose(change?: Change<Bill>): void;
}

/**
 * The wrapper drops whatever `FormDialog` might pass, so closing the frame can never be taken for
 * a change.
 */
const frame = ({ onClose }: QuickDialogProps) => ({ size: 380, submitLabel: "Save Changes", onClose: () => onClose() });

/** An amount that the form holds: empty until one is typed. */
const heldAmount = (amount: Amount): number | string => toNumber(amount) || "";

export function AddChargesModal(props: QuickDialogProps) {
  const { bill, onClose } = props;
  // Just the first charge is offered for editing. A bill without charges, or with a charge of 0,
  // starts with an empty field.
  const form = useForm({ initialValues: { amount: heldAmount(bill.charges[0]?.charge_value) } });
  function save() {
    const { amount } = form.values;
    // Tests for the empty text and not for a falsy value, so a 0 passes and can take a charge off
    // again.
    if (amount === "") throw new Error("Please enter valid amount");
    // The new list has one entry, whatever number of charges the bill had before.
    onClose((open) => setFields(open, { charges: [{ charge_type: CHARGE_TYPE, charge_value: amount }] }));
  }
  return (
    <FormDialog title="Add Charges" {...frame(props)} isDirty={form.isDirty()} onSubmit={save}>
      <MoneyInput
        data-autofocus
        label={translate("Additional charges")}
        placeholder={translate("Charge Amount")}
        {...form.getInputProps("amount")}
      />
    </FormDialog>
  );
}

/**
 * The change is shown as it is typed: with 480 payable, 500 received gives 20 and 450 gives -30.
 * An empty or zero amount shows 0 instead of minus the whole total.
 */
export function ReceiveAmountModal(props: QuickDialogProps) {
  const { bill, onClose } = props;
  const { payable } = billTotals(bill);
  const form = useForm({ initialValues: { amount: heldAmount(bill.payment.amount), mode: bill.payment.mode } });
  // The number is for reckoning and saving; the form keeps the raw value, in which an empty field
  // can still be told from 0.
  const amount = toNumber(form.values.amount);
  function save() {
    if (form.values.amount === "") throw new Error("Please enter amount");
    onClose((open) => setPayment(open, { amount, mode: form.values.mode }));
  }
  // Out of the tab order, so Tab goes from the amount straight to the payment mode.
  const shown = { readOnly: true, variant: "filled", tabIndex: -1 };
  return (
    <FormDialog title="Receive Amount" {...frame(props)} isDirty={form.isDirty()} onSubmit={save}>
      <TextInput {...shown} label={translate("Amount to Receive")} value={formatFixedAmount(payable)} />
      <MoneyInput
        data-autofocus
        label={translate("Received")}
        placeholder={translate("Received Amount")}
        {...form.getInputProps("amount")}
      />
      <NativeSelect
        label={translate("Payment Mode")}
        data={posPaymentModes.map(({ code, label }) => ({ value: code, label: translate(label) }))}
        {...form.getInputProps("mode")}
        onKeyDown={(event) => {
          // The browser would open the list.
          if (event.key !== "Enter") return;
          event.preventDefault();
          // Raises the form's submit event as a submit button would, so `save` runs; a plain
          // `submit()` would skip it.
          event.currentTarget.form?.requestSubmit();
        }}
      />
      <TextInput
        {...shown}
        label={translate("Change to return")}
        value={formatFixedAmount(amount > 0 ? subtractMoney(amount, payable) : 0)}
      />
    </FormDialog>
  );
}

export function EditCustomerModal(props: QuickDialogProps) {
  const { bill, onClose } = props;
  // A walk-in's own details are not put in the fields, which start empty for a real customer.
  const typed = isWalkIn(bill.party) ? null : bill.party;
  const form = useForm({
    initialValues: { name: typed?.name ?? "", phone_number: typed?.phone_number ?? "" },
    validate: { phone_number: optionalMatch(PHONE_PATTERN, { message: "phoneNumberMustBeTenDigits" }) },
  });
  function save() {
    // Validation has put its message at the field by now, and nothing is handed to `onClose`.
    if (form.validate().hasErrors) return;
    const { name, phone_number } = form.values;
    // Both are required, and a name of blanks counts as none.
    if (!name.trim() || !phone_number) throw new Error("Please enter valid details");
    // Without an id the customer is stored with the bill.
    onClose((open) => ({ ...open, party: { name: name.trim(), phone_number, type: "customer" } }));
  }
  return (
    <FormDialog title="Edit Customer" {...frame(props)} isDirty={form.isDirty()} onSubmit={save}>
      <TextInput
        data-autofocus
        label={translate("Name")}
        placeholder={translate("Name")}
        {...form.getInputProps("name")}
      />
      <TextInput
        label={translate("Phone Number")}
        placeholder={translate("Phone Number")}
        {...phoneInput(form.getInputProps("phone_number"))}
      />
    </FormDialog>
  );
}
