/*
 * Holds the form for an expense in two tabs, used both for a new record and for an existing one.
 * `expenseValues` fills the form, `validateExpense` checks it and `toExpensePayload` turns it into
 * what is sent. The form object is shared by the field groups, so values survive a change of tab.
 * On success the caller is told to reload; a failed save leaves the dialog open.
 */
import { Divider, Select, SimpleGrid, Tabs, Text, Textarea, TextInput } from "@mantine/core";
import { type UseFormReturnType, useForm } from "@mantine/form";
import { useState } from "react";
import type { Expense } from "#shared/records/index.ts";
import { CategorySelect } from "#ui/catalogue/index.ts";
import { useOpenedAt } from "#ui/core/kit/calendar/useChosenDay.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { advice } from "#ui/core/kit/fields/advice.tsx";
import { MoneyInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { limited } from "#ui/core/kit/fields/inputFilters.ts";
import { MomentFields } from "#ui/core/kit/fields/MomentFields.tsx";
import { type Moment, momentOf } from "#ui/core/kit/fields/moment.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { requireOnline } from "#ui/core/server/online.ts";
import { selectIsGstEnabled } from "#ui/core/settings/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { useAllUsers } from "#ui/staff/index.ts";
import { type ExpenseValues, expenseValues, OTHER_PAYEE, toExpensePayload, validateExpense } from "./expenseForm.ts";
import { expenseModes } from "./looks.ts";
import { createExpense, updateExpense } from "./store.ts";

/**
 * `expense` is absent while a new one is being entered.
 */
interface FieldsProps {
  form: UseFormReturnType<ExpenseValues>;
  expense?: Expense;
}

interface KeyDetailsProps extends FieldsProps {
  /**
   * The moment to go by while the form has none of its own, worked out by `ExpenseFormModal`.
   */
  spentAt: Moment;
}

/**
 * Offers the users, an empty choice and `OTHER_PAYEE`, which brings up a text field for a name.
 * User ids become strings because the select works with strings.
 */
function PayeeFields({ form, expense }: FieldsProps) {
  const users = useAllUsers();
  // Until the users have arrived this is an empty map, and the select has little more than its two
  // fixed options.
  const names = new Map(users.data?.map(({ id, name }) => [id, name]));
  // The user who was paid may have left since.
  const paid = expense?.recipient_user_id;
  // Without this entry the select would hold an id it has no label for, which also happens while
  // the users are still loading. A missing name is stored as "" and then shown as "Staff member".
  if (paid && !names.has(paid)) names.set(paid, expense.recipient_name ?? "");

  // A cleared select gives null, kept as "". The typed name is emptied when the choice changes:
  // going from `OTHER_PAYEE` to user 7 leaves `payee` "7" and `payee_name` "". Picking the same
  // value again keeps the name.
  function choose(payee: string | null) {
    form.setValues({ payee: payee ?? "", ...(payee !== form.values.payee && { payee_name: "" }) });
    // The name field may vanish with the new choice, and its error should go with it.
    form.clearFieldError("payee_name");
  }

  return (
    <>
      <Select
        label={translate("Payee (optional)")}
        error={users.error && translate(users.error)}
        data={[
          { value: "", label: translate("Select payee") },
          { value: OTHER_PAYEE, label: translate("Others") },
          ...[...names].map(([id, name]) => ({ value: String(id), label: name || translate("Staff member") })),
        ]}
        value={form.values.payee}
        onChange={choose}
      />
      {form.values.payee === OTHER_PAYEE && (
        <TextInput label={translate("Payee name")} withAsterisk {...form.getInputProps("payee_name")} />
      )}
    </>
  );
}

/**
 * `MomentFields` gets the form's own moment and the usual one separately, so it can tell a chosen
 * time from a suggested one. The purpose is limited to 255, and the advice on the amount appears
 * just when GST is enabled.
 */
function KeyDetails({ form, expense, spentAt }: KeyDetailsProps) {
  const isGstEnabled = useAppSelector(selectIsGstEnabled);
  return (
    <SimpleGrid cols={2} verticalSpacing="sm">
      <TextInput
        label={translate("Purpose")}
        withAsterisk
        data-autofocus
        {...limited(form.getInputProps("purpose"), 255)}
      />
      <MoneyInput
        label={translate("Amount")}
        {...(isGstEnabled && advice(translate("Enter a bill with GST as a purchase.")))}
        withAsterisk
        {...form.getInputProps("amount")}
      />
      <Divider label={translate("Payment Details")} labelPosition="left" style={{ gridColumn: "span 2" }} />
      <MomentFields
        dayLabel="Spent At"
        timeLabel="Time"
        withAsterisk
        error={form.errors.spent_at}
        value={form.values.spent_at}
        usual={spentAt}
        onChange={(moment) => form.setFieldValue("spent_at", moment)}
      />
      <Select
        label={translate("Payment mode")}
        withAsterisk
        data={translateOptions(expenseModes)}
        {...form.getInputProps("payment_mode")}
      />
      <CategorySelect
        type="expense"
        label="Category"
        placeholder="None"
        value={form.values.category_id}
        onChange={(id) => form.setFieldValue("category_id", id)}
      />
      <PayeeFields form={form} expense={expense} />
      <TextInput label={translate("Reference")} {...form.getInputProps("reference")} />
    </SimpleGrid>
  );
}

/**
 * Contains the fields marked as required, which is why a failed validation leads back here.
 */
const FIRST_TAB = "key-details";
const SECOND_TAB = "additional-information";

/** Edits the expense, or enters a new one. */
export function ExpenseFormModal({ expense, onClose }: { expense?: Expense; onClose(saved?: boolean): void }) {
  const dispatch = useAppDispatch();
  // The initial values are also what `isDirty` compares with, so an unchanged expense counts as
  // clean.
  const form = useForm({ initialValues: expenseValues(expense), validate: validateExpense });
  const openedAt = useOpenedAt();
  // The fallback is kept out of the form's values. Writing it into them would make an untouched
  // form dirty.
  const spent_at = form.values.spent_at ?? momentOf(openedAt);
  const [tab, setTab] = useState<string | null>(FIRST_TAB);

  // The order matters: validate, check the connection, send, and report success last. A rejection
  // at one of the awaited steps skips what follows, so neither the message nor the closing
  // happens.
  async function save() {
    // An error on the first tab would go unseen if the user saved from the notes.
    if (form.validate().hasErrors) return setTab(FIRST_TAB);
    await requireOnline();
    // Puts the resolved moment over the form's, which may still be empty.
    const payload = toExpensePayload({ ...form.values, spent_at }, expense);
    // `unwrap` turns a rejected action into an exception; without it a failed save would go on to
    // the success message.
    if (expense) await dispatch(updateExpense({ expense, payload })).unwrap();
    else await dispatch(createExpense(payload)).unwrap();
    // The list may show another month.
    notify.success("Expense saved successfully");
    // `true` makes the expenses page read its list and summary again. Closing by other means
    // passes nothing, and the page leaves them as they are.
    onClose(true);
  }

  return (
    <FormDialog
      title={expense ? "Edit expense" : "Add expense"}
      size={640}
      submitLabel="Save expense"
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={() => onClose()}
    >
      <Tabs value={tab} onChange={setTab}>
        <Tabs.List mb="sm">
          <Tabs.Tab value={FIRST_TAB}>
            {translate("Key Details")}{" "}
            <Text span c="red" aria-hidden>
              *
            </Text>
          </Tabs.Tab>
          <Tabs.Tab value={SECOND_TAB}>{translate("Additional Information")}</Tabs.Tab>
        </Tabs.List>
        <Tabs.Panel value={FIRST_TAB}>
          <KeyDetails form={form} expense={expense} spentAt={spent_at} />
        </Tabs.Panel>
        <Tabs.Panel value={SECOND_TAB}>
          <Textarea
            label={translate("Notes")}
            placeholder={translate("Enter notes")}
            rows={12}
            {...form.getInputProps("notes")}
          />
        </Tabs.Panel>
      </Tabs>
    </FormDialog>
  );
}
