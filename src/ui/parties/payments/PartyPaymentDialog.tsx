/*
 * Asks for an amount, a mode and a reference number and stores them as a payment dated today.
 * Saving runs in a fixed order: the amount is checked, a doubtful direction is confirmed, the
 * payment is stored, and only then does the dialog close and report success. Stopping at one of
 * the first two steps stores nothing and leaves the dialog open with its values.
 */
import { TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { PaymentType } from "#shared/documents/voucherTypes.ts";
import type { PaymentMode } from "#shared/records/index.ts";
import { today } from "#shared/time/dates.ts";
import { toPaise } from "#shared/values/money.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { MoneyInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { createPaymentParty } from "./actions.ts";
import { PaymentModeSelect } from "./PaymentModeSelect.tsx";
import { paymentKinds } from "./paymentKinds.ts";
import { confirmDirection } from "./questions.tsx";
import { settlementPayload } from "./settlement.ts";
import { usePaymentNumber } from "./usePaymentNumber.ts";

interface PartyPaymentDialogProps {
  type: PaymentType;
  partyId: number;
  onClose(): void;
}

/** Records a payment on the party's account, without settling any invoice. */
export function PartyPaymentDialog({ type, partyId, onClose }: PartyPaymentDialogProps) {
  const dispatch = useAppDispatch();
  const payment_number = usePaymentNumber(type);
  // The amount starts as an empty text rather than 0, so that the field is blank. It can therefore
  // be a text or a number, and both go through toPaise before they are compared.
  const form = useForm<{ amount: number | string; mode: PaymentMode; reference_number: string }>({
    initialValues: { amount: "", mode: "cash", reference_number: "" },
    validate: { amount: (amount) => (toPaise(amount) > 0 ? null : translate("Please enter a valid amount")) },
    validateInputOnChange: true,
  });

  async function save() {
    // The rule above runs when a value changes, and `save` does not call the form's validation. An
    // amount that was never touched is caught here.
    if (toPaise(form.values.amount) <= 0) return form.setFieldError("amount", translate("Please enter the amount"));
    // Needs an amount above zero, hence its place after the check. An answer of no ends the save
    // without an error.
    if (!(await confirmDirection(partyId, type, form.values.amount))) return;
    // The payload is spread last, so its fields win over form values of the same name. The empty
    // list means that no invoice is settled.
    const fields = { ...form.values, ...settlementPayload(form.values.amount, []) };
    // Unwrapping throws if the action failed, so the dialog is not closed and no success is
    // reported.
    await dispatch(
      createPaymentParty({ ...fields, type, payment_number, party_id: partyId, payment_date: today() }),
    ).unwrap();
    onClose();
    notify.success("Payment added successfully");
  }

  // The title does without the number as long as there is none.
  return (
    <FormDialog
      title={`${translate(paymentKinds[type].title)} ${payment_number ?? ""}`}
      submitLabel="Submit"
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={onClose}
    >
      <MoneyInput label={translate("Payment Amount")} withAsterisk data-autofocus {...form.getInputProps("amount")} />
      <PaymentModeSelect {...form.getInputProps("mode")} />
      <TextInput label={translate("Reference Number")} {...form.getInputProps("reference_number")} />
    </FormDialog>
  );
}
