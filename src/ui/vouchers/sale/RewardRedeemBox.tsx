/*
 * Shows what the customer's points can take off the bill and lets the user apply or cancel that.
 * It keeps no state of its own: a `redemption` on the bill means applied, and the button hands the
 * offer or null to `onChange`.
 */
import { Button, Group, Paper, Text } from "@mantine/core";
import { formatFixedAmount } from "#shared/values/money.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { Bill } from "./bill.ts";
import { useRedemptionOffer } from "./store.ts";
import { type BillTotals, redeemable } from "./totals.ts";

interface RewardRedeemBoxProps {
  bill: Bill;
  totals: BillTotals;
  onChange(redemption: Bill["redemption"]): void;
}

/** Offers the customer's reward points against the bill. Draws nothing when there are none to spend. */
export function RewardRedeemBox({ bill, totals, onChange }: RewardRedeemBoxProps) {
  const offer = useRedemptionOffer(bill, onChange);
  // The hook has to run before this return, as hooks must on each drawing. A cap of 0 or less
  // hides the box even when there is an offer.
  if (!offer || totals.redeemCap <= 0) return null;
  const isApplied = bill.redemption !== null;
  // Taken from the cap, applied or not, so the user sees the points and their value before
  // choosing.
  const { points, value } = redeemable(totals.redeemCap, offer);
  return (
    <Paper px="sm" py="xs" bg={isApplied ? "green.0" : "yellow.0"}>
      <Group gap="sm" wrap="nowrap">
        <div>
          <Text fw={500}>{`${translate("Redeem")}: ${formatFixedAmount(points)}RP`}</Text>
          <Text size="xs" c="dimmed">
            {`${translate("Balance")}: ${formatFixedAmount(offer.availablePoints - totals.redeemedPoints)} RP`}
          </Text>
        </div>
        <Button size="compact-sm" variant="default" onClick={() => onChange(isApplied ? null : offer)}>
          {isApplied ? translate("Cancel") : translate("Apply")}
        </Button>
        <PriceText price={-value} fixed ml="auto" c={isApplied ? undefined : "dimmed"} />
      </Group>
    </Paper>
  );
}
