/*
 * Lays out the sums of a bill from the discounts down to the balance, with the fields that
 * influence them. The amounts come ready from the editor's totals and nothing is added up here; an
 * entry sets a field of the bill, and the rows follow from the new totals. Payment and balance
 * appear only for types of voucher that take a payment.
 */
import { Checkbox, CloseButton, Divider, Group, Stack, Text, TextInput, Tooltip } from "@mantine/core";
import { IconAlertTriangle } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { toFixed2, toNumber } from "#shared/values/money.ts";
import { onceIfQuick } from "#ui/core/kit/buttons.tsx";
import { Advice } from "#ui/core/kit/fields/advice.tsx";
import { BillFigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translate } from "#ui/i18n/index.ts";
import { BalanceAdvice } from "#ui/parties/index.ts";
import { familyOf } from "../../families.ts";
import type { BillCharge } from "../../sale/bill.ts";
import { isOwedByNobody, openRestMessage, ownBalanceOf } from "../../sale/openRest.ts";
import { RewardRedeemBox } from "../../sale/RewardRedeemBox.tsx";
import { chargeField, focusField } from "../focus.ts";
import { FigureRow, LinkButton } from "../parts.tsx";
import type { BillEditor } from "../useBillEditor.ts";
import { PaymentBlock } from "./PaymentBlock.tsx";

/**
 * The extra charges of the bill, each with a name and an amount. Every edit sets a new list, as
 * the one on the bill is not changed in place.
 */
function Charges({ bill: { charges }, rules, set }: BillEditor) {
  // The charge is found by identity, so it must come from the same list that is being mapped. Its
  // copy keeps the key, by which React keeps the field and the cursor in it while someone types.
  const edit = (edited: BillCharge, fields: Partial<BillCharge>) =>
    set({ charges: charges.map((charge) => (charge === edited ? { ...charge, ...fields } : charge)) });
  // A charge without a name takes the keyboard when it appears, so a new one can be typed at once.
  // The button that removes a charge is left out of the Tab order, which leads from name to
  // amount.
  return (
    <>
      {charges.map((charge, place) => (
        <Group key={charge.key} gap="xs" wrap="nowrap">
          <CloseButton
            size="sm"
            tabIndex={-1}
            aria-label={translate("Remove charge")}
            onClick={onceIfQuick(() => set({ charges: charges.filter((other) => other !== charge) }))}
          />
          <TextInput
            flex={1}
            autoFocus={!charge.charge_type}
            aria-label={translate("Charge name")}
            placeholder={translate("Charge name")}
            value={charge.charge_type}
            onChange={(event) => edit(charge, { charge_type: event.currentTarget.value })}
            onKeyDown={(event) => {
              if (event.key !== "Enter") return;
              // This also keeps the form's own key handling out: it listens on the window, passes
              // over events already prevented, and would otherwise lead on to the free line.
              event.preventDefault();
              // The id goes by place and not by key. When the first of two charges is removed, the
              // second becomes charge-0, and this handler is renewed in the same rendering, so
              // both still agree.
              focusField(chargeField(place));
            }}
          />
          <BillFigureInput
            id={chargeField(place)}
            notation="money"
            w={120}
            aria-label={translate("Charge amount")}
            value={toNumber(charge.charge_value)}
            onChange={(charge_value) => edit(charge, { charge_value })}
          />
        </Group>
      ))}
      {charges.length > 0 && rules.isGstEnabled && (
        <Text size="xs" c="dimmed">
          {translate("No GST is added to charges. Enter freight as an item, with the GST of the goods.")}
        </Text>
      )}
      <Group>
        <LinkButton
          label="+ Add Charges"
          onClick={() => set({ charges: [...charges, { key: crypto.randomUUID(), charge_type: "", charge_value: 0 }] })}
        />
      </Group>
    </>
  );
}

export function TotalsPanel({ editor, receivedPayments }: { editor: BillEditor; receivedPayments?: ReactNode }) {
  const { bill, totals, set } = editor;
  // With a balance of -200, the row shows 0 in red with a warning sign. The tooltip tells two
  // cases apart: with 1200 received earlier on a total now at 1000, the earlier payments alone are
  // too much; otherwise it is what is entered now that goes beyond the total.
  const isOverpaid = totals.balance < 0;
  // Discounts and redeemed points are negated, so the column reads as a sum down to the total.
  // Clearing the order discount sets null and not 0, which takes its row away. The redeemed amount
  // gets a row of its own only on a stored bill. Below the balance stands one of two texts: a
  // message where nobody could owe the rest, or else advice on the party's balance, which is given
  // the open amount with its sign.
  return (
    <Stack gap="xs">
      {bill.orderDiscount && (
        <FigureRow label="Order discount" amount={-totals.orderDiscount}>
          <LinkButton label="Clear" onClick={() => set({ orderDiscount: null })} />
        </FigureRow>
      )}
      {totals.memberDiscount > 0 && (
        <FigureRow label="MEMBER DISCOUNT" amount={-totals.memberDiscount}>
          <Text>({toFixed2(totals.memberRate)}%)</Text>
        </FigureRow>
      )}
      {bill.stored && totals.redeemedAmount > 0 && <FigureRow label="Redeem" amount={-totals.redeemedAmount} />}
      <RewardRedeemBox bill={bill} totals={totals} onChange={(redemption) => set({ redemption })} />
      <Charges {...editor} />
      {bill.isRoundedOff && <FigureRow label="Round Off" amount={totals.roundoff} />}
      <FigureRow isMain label="TOTAL" amount={totals.payable}>
        <Checkbox
          size="xs"
          label={translate("Round Off")}
          checked={bill.isRoundedOff}
          onChange={(event) => set({ isRoundedOff: event.currentTarget.checked })}
        />
      </FigureRow>
      {familyOf(bill.type).takesPayment && (
        <>
          <Divider />
          <PaymentBlock editor={editor}>{receivedPayments}</PaymentBlock>
          <Divider />
          <FigureRow isMain label="BALANCE" amount={Math.max(totals.balance, 0)} color={isOverpaid ? "red" : "brand"}>
            {isOverpaid && (
              <Tooltip
                label={
                  totals.receivedEarlier > totals.payable
                    ? translate("You have already made a partial payment. This amount cannot be refunded.")
                    : translate("Received payment amount cannot be greater than the total invoice amount")
                }
              >
                <IconAlertTriangle size={17} color="var(--mantine-color-red-7)" />
              </Tooltip>
            )}
          </FigureRow>
          <Advice lines={2}>
            {isOwedByNobody(bill) ? (
              `${translate(openRestMessage)} ${translate("For a lower price, enter a discount.")}`
            ) : (
              <BalanceAdvice party={bill.party} own={ownBalanceOf(bill)} type={bill.type} open={totals.balance} />
            )}
          </Advice>
        </>
      )}
    </Stack>
  );
}
