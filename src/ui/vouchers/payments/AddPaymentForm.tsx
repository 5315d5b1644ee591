/*
 * Takes one payment on a bill: an amount, a mode and, unless only the whole balance will do, a
 * reference number. The amount field and the checkbox work on the same form value; the checkbox
 * keeps no state of its own but shows whether the amount equals the balance. On submit the values
 * go to `onAdd`, which belongs to the caller.
 */
import { Button, Checkbox, Group, Paper, SimpleGrid, Stack, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { SyntheticEvent } from "react";
import { toPaise } from "#shared/values/money.ts";
import { BillFigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { selectCurrency } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { PaymentModeSelect } from "#ui/parties/index.ts";
import type { NewPayment } from "./actions.ts";

export interface AddPaymentFormProps {
  balance: number;
  /** Takes the whole balance or nothing, and no reference. */
  wholeOnly?: boolean;
  /** What it throws is shown, and the form stays. */
  onAdd(payment: NewPayment): Promise<void>;
}

export function AddPaymentForm({ balance, wholeOnly, onAdd }: AddPaymentFormProps) {
  const currency = useAppSelector(selectCurrency);
  const { busy, run } = useBusy();
  const form = useForm<NewPayment>({ initialValues: { amount: 0, mode: "cash", reference_number: "" } });
  // Guards values that were changed and are not being sent at the moment.
  useNavigationGuard(() => !busy && form.isDirty());

  // Shared by the field and the checkbox. With a balance of 250, ticking sets 250 and unticking
  // sets 0, while typing 250 ticks the box by itself.
  const takeAmount = (amount: number) => form.setFieldValue("amount", amount);

  // The check of the texts stands inside `run`, so what it throws takes the same way as an error
  // from `onAdd`, and the payment is not handed over.
  const add = (payment: NewPayment, event?: SyntheticEvent<HTMLFormElement>) =>
    run(() => {
      requireTakenTexts(event?.currentTarget);
      return onAdd(payment);
    });

  // With `wholeOnly` the amount is read-only and starts at 0, so the checkbox is the only way to
  // fill it, and it gets the focus instead of the field. `noValidate` turns off the browser's own
  // checks in favour of those made on submit.
  return (
    <Paper component="form" withBorder p="sm" bg="gray.0" noValidate onSubmit={form.onSubmit(add)}>
      <Stack gap="sm">
        <SimpleGrid cols={wholeOnly ? 2 : 3} spacing="sm">
          <BillFigureInput
            notation="money"
            {...(wholeOnly ? { readOnly: true, variant: "filled" } : { autoFocus: true })}
            label={translate("Amount")}
            leftSection={currency}
            value={form.values.amount}
            error={toPaise(form.values.amount) > toPaise(balance) && translate("Amount exceeds the remaining balance.")}
            onChange={takeAmount}
          />
          <PaymentModeSelect value={form.values.mode} onChange={(mode) => form.setFieldValue("mode", mode)} />
          {!wholeOnly && (
            <TextInput
              label={translate("Reference Number ")}
              placeholder={translate("(Optional)")}
              {...form.getInputProps("reference_number")}
            />
          )}
        </SimpleGrid>
        <Group justify="space-between">
          <Checkbox
            autoFocus={wholeOnly}
            label={translate("Mark as received")}
            checked={toPaise(form.values.amount) === toPaise(balance)}
            onChange={(event) => takeAmount(event.currentTarget.checked ? balance : 0)}
          />
          <Button type="submit" loading={busy}>
            {translate("Add Payment")}
          </Button>
        </Group>
      </Stack>
    </Paper>
  );
}
