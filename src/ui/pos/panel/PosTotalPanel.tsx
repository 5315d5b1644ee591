/*
 * Draws the money side of a bill from one PosView: the total, the sums behind it, the discount on
 * the order, the redemption, the payment and what is left over. The figures arrive ready in
 * `totals`; here they are only turned in sign or held at 0 for display. Edits go out as dispatches
 * that set fields on the bill which editBill passes in, not on the one that was drawn, and the new
 * figures come back as props.
 */
import { Group, Stack, Switch, Text } from "@mantine/core";
import type { ReactNode } from "react";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { RewardRedeemBox, setFields } from "#ui/vouchers/index.ts";
import { askOrderDiscount, editBill } from "../engine/actions.ts";
import { orderDiscountObstacle } from "../engine/discounts.ts";
import type { PosView } from "../engine/PosEngine.tsx";
import { DiscountField, OrderDiscountAdvice } from "./DiscountField.tsx";
import { PaymentPad } from "./PaymentPad.tsx";

/**
 * The colour must be the name of a palette in the theme, since two shades are made from it:
 * "green" gives green.0 for the background and green.9 for the amount. The label is translated
 * here, so callers pass it untranslated.
 */
function Headline({ label, amount, size, color }: { label: string; amount: number; size: number; color: string }) {
  return (
    <Group
      role="group"
      aria-label={translate(label)}
      justify="space-between"
      wrap="nowrap"
      bg={`${color}.0`}
      px="sm"
      py={4}
      bdrs="sm"
    >
      <Text size="xs" fw={600}>
        {translate(label)}
      </Text>
      <PriceText fixed price={amount} fz={size} fw={600} c={`${color}.9`} />
    </Group>
  );
}

function Figure({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Text size="xs" c="dimmed">
      {translate(label)}: {children}
    </Text>
  );
}

function OrderDiscountRow({ counter, bill, totals }: PosView) {
  const dispatch = useAppDispatch();
  // An obstacle hides the value field but does not disable the switch, whose presses still go to
  // askOrderDiscount. The switch is dimmed only if the bill has no order discount; one that is
  // already there keeps its switch at full strength.
  const isBlocked = orderDiscountObstacle(bill, counter.screen) !== null;
  return (
    <div>
      <Group gap="xs" mih={30} style={{ rowGap: 0 }}>
        <Switch
          size="xs"
          mr="auto"
          label={translate("Order discount")}
          aria-label={translate("Enable order discount")}
          opacity={isBlocked && !bill.orderDiscount ? 0.55 : 1}
          checked={bill.orderDiscount !== null}
          onChange={(event) => dispatch(askOrderDiscount(event.currentTarget.checked))}
        />
        {bill.orderDiscount && !isBlocked && (
          <DiscountField
            label="Current bill order discount"
            kindLabel="Current bill order discount type"
            discount={bill.orderDiscount}
            base={totals.linesTotal}
            onChange={(orderDiscount) => dispatch(editBill((held) => setFields(held, { orderDiscount })))}
          />
        )}
        {totals.orderDiscount > 0 && <PriceText fixed price={-totals.orderDiscount} fz="xs" c="green.9" ml="auto" />}
      </Group>
      <OrderDiscountAdvice totals={totals} />
    </div>
  );
}

/** What the bill comes to, and how it is paid. */
export function PosTotalPanel(view: PosView) {
  const dispatch = useAppDispatch();
  const { bill, totals } = view;
  // Only cash gives change. A balance of -50 in cash is shown as CHANGE 50; in another mode it is
  // held at 0 and shown as BALANCE 0. A balance of 120 is BALANCE 120 in either case.
  const hasChange = bill.payment.mode === "cash" && totals.balance <= 0;
  // The optional figures have different conditions. Charges are shown for any sum but 0, so also
  // for a negative one, while cess and the member discount must be above 0. The round-off goes by
  // the bill's flag and is shown even at 0. Discounts are held as positive numbers and turned for
  // display: 30 appears as -30.
  return (
    <Stack gap="xs" flex={1} mih={0} style={{ overflowY: "auto" }} p={3} m={-3}>
      <Headline label="TOTAL" amount={totals.payable} size={26} color="brand" />
      <Group justify="space-between" style={{ gap: "0 10px" }}>
        <Figure label="Subtotal">
          <PriceText fixed price={totals.sums.subtotal} />
        </Figure>
        <Figure label="Tax">
          <PriceText fixed price={totals.sums.tax_total} />
        </Figure>
        {totals.sums.cess_total > 0 && (
          <Figure label="CESS">
            <PriceText fixed price={totals.sums.cess_total} />
          </Figure>
        )}
        {totals.charges !== 0 && (
          <Figure label="Additional charges">
            <PriceText fixed price={totals.charges} />
          </Figure>
        )}
        {bill.isRoundedOff && (
          <Figure label="Round Off">
            <PriceText fixed price={totals.roundoff} />
          </Figure>
        )}
        {totals.memberDiscount > 0 && (
          <Text size="xs" c="green.9">
            {`${translate("Member Discount")} (${bill.memberPricing?.discount_rate}%): `}
            <PriceText fixed price={-totals.memberDiscount} />
          </Text>
        )}
      </Group>
      {bill.lines.length > 0 && <OrderDiscountRow {...view} />}
      <RewardRedeemBox
        bill={bill}
        totals={totals}
        onChange={(redemption) => dispatch(editBill((held) => setFields(held, { redemption })))}
      />
      <PaymentPad {...view} />
      {hasChange ? (
        <Headline label="CHANGE" amount={-totals.balance} size={18} color="green" />
      ) : (
        <Headline label="BALANCE" amount={Math.max(totals.balance, 0)} size={18} color="orange" />
      )}
    </Stack>
  );
}
