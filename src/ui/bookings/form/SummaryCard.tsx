/*
 * Shows what the booking costs and takes the discount, membership and payment choices. Amounts are
 * read from the quote and not worked out here, apart from the balance. Each field sends a patch
 * through change, and the figures follow when the form passes down a new quote. Membership ties
 * the parts together: while it makes the booking free, the discount fields, the paid tick and the
 * payment mode are locked.
 */
import {
  Alert,
  Anchor,
  Button,
  Checkbox,
  CloseButton,
  Divider,
  Group,
  Paper,
  Select,
  Stack,
  Text,
  TextInput,
} from "@mantine/core";
import { useState } from "react";
import { subtractMoney } from "#shared/values/money.ts";
import { BillFigureInput, MoneyInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { selectCurrency } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { PaymentModeSelect } from "#ui/parties/index.ts";
import { discountRefusal } from "#ui/vouchers/index.ts";
import { choose } from "./draft.ts";
import type { BookingForm } from "./useBookingForm.ts";

/**
 * The values are what the draft stores and what the input below compares with; the labels are
 * translated when shown. The const assertion keeps them as exact strings, so the select cannot
 * yield another type.
 */
const discountTypes = [
  { value: "rate", label: "Rate" },
  { value: "amount", label: "Amount" },
] as const;

/**
 * The label is a translation key, and isMain sets off the total and the balance.
 */
function Figure({ label, amount, isMain }: { label: string; amount: number; isMain?: boolean }) {
  return (
    <Group justify="space-between" fz={isMain ? "md" : "sm"} fw={isMain ? 700 : undefined}>
      <span>{`${translate(label)}:`}</span>
      <PriceText fixed price={amount} />
    </Group>
  );
}

/**
 * One button serves both ways: it asks for the opposite of the present state, so Cancel turns a
 * free booking back into a priced one.
 */
function MembershipBanner({ form: { change, quote } }: { form: BookingForm }) {
  const { isFree } = quote;
  return (
    <Alert role="note" color={isFree ? "green" : "blue"} p="xs" flex="none">
      <Group justify="space-between" wrap="nowrap" gap="xs">
        {isFree ? translate("Membership discount auto applied.") : translate("Membership discount available")}
        <Button size="compact-xs" variant="default" flex="none" onClick={() => change(choose.membership(!isFree))}>
          {isFree ? translate("Cancel") : translate("Apply")}
        </Button>
      </Group>
    </Alert>
  );
}

/**
 * Each change writes the whole discount, so the spread is needed to keep the other half. Switching
 * the type keeps the number: an amount of 10 becomes 10 percent. The select may report null when
 * its option is clicked again, and that is ignored so that a type is always set.
 */
function DiscountFields({ form: { change, quote } }: { form: BookingForm }) {
  const currency = useAppSelector(selectCurrency);
  // With a base of 0 the discount is measured against its own value: an amount of 50 is checked
  // against 50.
  const { discount, price, isFree } = quote;
  // A price of 0 cuts nothing: the place is still to be chosen, or may cost something per person.
  const refusal = discountRefusal(discount, price.base || discount.value);
  return (
    <Group gap="xs" wrap="nowrap">
      <Text fw={500} flex={1}>
        {translate("DISCOUNT")}
      </Text>
      <Select
        w={105}
        aria-label={translate("Discount Type")}
        data={translateOptions(discountTypes)}
        disabled={isFree}
        value={discount.type}
        onChange={(type) => type && change({ discount: { ...discount, type } })}
      />
      <BillFigureInput
        notation={discount.type === "rate" ? "percent" : "money"}
        w={110}
        aria-label={translate("DISCOUNT")}
        placeholder="0"
        rightSection={discount.type === "rate" ? "%" : currency}
        disabled={isFree}
        value={discount.value}
        refusal={refusal}
        onChange={(value) => change({ discount: { ...discount, value } })}
      />
    </Group>
  );
}

/**
 * A free booking shows as paid without writing isPaid, so the user's own tick returns when the
 * membership is cancelled. The paid amount is derived, hence read-only and passed over by the Tab
 * key.
 */
function PaymentFields({ form: { draft, change, quote } }: { form: BookingForm }) {
  // Just whether the field is open; the text itself lives in the draft.
  const [hasReference, setHasReference] = useState(false);

  // Both must go together: hiding the field alone would leave a reference in the draft with
  // nothing on screen to show it.
  function dropReference() {
    setHasReference(false);
    change({ reference: "" });
  }

  return (
    <>
      <Group justify="space-between">
        <Text fw={500}>{translate("PAYMENT")}</Text>
        <Checkbox
          label={translate("Mark as Paid")}
          disabled={quote.isFree}
          checked={draft.isPaid || quote.isFree}
          onChange={() => change({ isPaid: !draft.isPaid })}
        />
      </Group>
      <Group gap="xs" grow>
        <MoneyInput aria-label={translate("Paid Amount")} variant="filled" readOnly tabIndex={-1} value={quote.paid} />
        <PaymentModeSelect
          label={undefined}
          aria-label={translate("Payment Mode")}
          disabled={quote.isFree}
          value={draft.mode}
          onChange={(mode) => change({ mode })}
        />
      </Group>
      {hasReference ? (
        <TextInput
          aria-label={translate("Reference Number")}
          placeholder={translate("Reference Number")}
          autoFocus
          rightSection={
            <CloseButton size="sm" c="red" tabIndex={-1} aria-label={translate("Clear")} onClick={dropReference} />
          }
          value={draft.reference}
          onChange={(event) => change({ reference: event.currentTarget.value })}
        />
      ) : (
        <Anchor component="button" type="button" ta="left" onClick={() => setHasReference(true)}>
          {`+${translate("Add Reference Number")}`}
        </Anchor>
      )}
    </>
  );
}

export function SummaryCard({ form }: { form: BookingForm }) {
  // The membership is compared with null, so an id of 0 would still bring up the banner. The
  // balance is the payable sum less what is paid: 590 with 590 paid leaves 0, and with 0 paid
  // leaves 590.
  const { price, paid, membershipId } = form.quote;
  // Parts at 0 get no row. With a total of 18 made of 9 CGST and 9 SGST, three rows appear and
  // IGST stays out.
  const { tax } = price;
  return (
    <Paper
      withBorder
      component="section"
      aria-label={translate("Summary")}
      w={360}
      flex="none"
      p="md"
      style={{ overflow: "auto" }}
    >
      <Stack gap="xs">
        {membershipId !== null && <MembershipBanner form={form} />}
        <DiscountFields form={form} />
        {price.discount_amount > 0 && <Figure label="Discount Amount" amount={price.discount_amount} />}
        {tax.total > 0 && <Figure label="Tax Total" amount={tax.total} />}
        {tax.cgst > 0 && <Figure label="CGST" amount={tax.cgst} />}
        {tax.sgst > 0 && <Figure label="SGST" amount={tax.sgst} />}
        {tax.igst > 0 && <Figure label="IGST" amount={tax.igst} />}
        <Divider />
        <Figure label="TOTAL" amount={price.payable} isMain />
        <Divider />
        <PaymentFields form={form} />
        <Divider />
        <Figure label="BALANCE" amount={subtractMoney(price.payable, paid)} isMain />
      </Stack>
    </Paper>
  );
}
