import { Text } from "@mantine/core";
import type { PaymentType } from "#shared/documents/voucherTypes.ts";
import { isWalkIn } from "#shared/records/parties.ts";
import { formatDate, today } from "#shared/time/dates.ts";
import { type Amount, sumMoney, toNumber } from "#shared/values/money.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import { BalanceText } from "../directory/BalanceText.tsx";
import { doubtAbout, moneyOnAccount, type PaidBill } from "./account.ts";

const directions = {
  payment_in: { title: "Did the money come in?", message: "Money that went out is entered under Payment Out." },
  payment_out: { title: "Did the money go out?", message: "Money that came in is entered under Payment In." },
} as const;

/** For a payment that settles no bill. False when the user finds that it went the other way, or is there already. */
export async function confirmDirection(partyId: number, type: PaymentType, amount: Amount): Promise<boolean> {
  const doubt = isWalkIn({ id: partyId }) ? null : await doubtAbout(partyId, type, amount);
  if (!doubt) return true;
  const { title, message } = directions[type];
  const paid = type === "payment_out" ? toNumber(amount) : -toNumber(amount);
  return confirm({
    title,
    message: (
      <>
        <Text>
          {translate("Balance now:")} <BalanceText balance={doubt.balance} />
        </Text>
        <Text mb="xs">
          {translate("After this payment:")} <BalanceText balance={sumMoney([doubt.balance, paid])} fw={600} />
        </Text>
        {doubt.isAdvance && (
          <Text mb="xs">
            <b>{translate("Is this an advance?")}</b>{" "}
            {translate("A bill that was marked as paid has its payment already.")}
          </Text>
        )}
        {translate(message)}
      </>
    ),
    confirmLabel: "Save anyway",
    danger: true,
  });
}

/** For a bill that is paid now. False when the user finds that the money on the party's account was for it. */
export async function confirmPaidOnce(
  partyId: number | null | undefined,
  type: PaymentType,
  bill: PaidBill,
): Promise<boolean> {
  // Whoever walks in has no account, and a new party has nothing on it.
  const onAccount = !partyId || isWalkIn({ id: partyId }) ? 0 : await moneyOnAccount(partyId, type, bill);
  if (onAccount === 0) return true;
  return confirm({
    title: "Paid once more?",
    message: (
      <>
        <Text mb="xs">
          {translate("On this party's account, and not yet used for any bill:")}{" "}
          <PriceText fixed price={onAccount} fw={600} />
        </Text>
        {translate("If that was for this bill, leave the bill unpaid, and tick it in that payment.")}
      </>
    ),
    confirmLabel: "Save anyway",
    danger: true,
  });
}

/** A cheque dated ahead pays its bills at once, and is missing from the lists until its day. */
export async function confirmDay(day: string | null): Promise<boolean> {
  if (!day || day <= today()) return true;
  return confirm({
    title: "This day is still to come",
    message: (
      <>
        <Text fw={600}>{formatDate(day)}</Text>
        {translate(
          "The bills count as paid from today, but the payment is listed under that day. For a cheque, keep today's date and write the cheque's under Reference Number.",
        )}
      </>
    ),
    confirmLabel: "Save anyway",
    danger: true,
  });
}
