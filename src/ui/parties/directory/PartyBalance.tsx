import { Text } from "@mantine/core";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { PartyType } from "#shared/records/index.ts";
import { isWalkIn } from "#shared/records/parties.ts";
import { subtractMoney } from "#shared/values/money.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { partyAccount } from "./store.ts";

/** What a customer has paid ahead is what a supplier is owed. */
const labels: Record<PartyType, Record<"owes" | "isOwed", string>> = {
  customer: { owes: "Owed from earlier bills", isOwed: "Paid in advance" },
  supplier: { owes: "Paid in advance or returned", isOwed: "You owe, less returns" },
};

interface BalancedParty {
  /** A customer who was typed at a counter is known by the phone number. */
  party: { id?: number; phone_number?: string | null } | null | undefined;
  /** What the bill on show has in the balance. */
  own?: number;
}

function useAccount({ party, own = 0 }: BalancedParty) {
  const { id, phone_number } = party ?? {};
  const isNamed = !isWalkIn({ id }) && (id || phone_number);
  const { data } = useQuery(partyAccount, isNamed ? { id, phone_number: id ? null : phone_number } : skip);
  return data && { ...data, balance: subtractMoney(data.balance, own) };
}

interface PartyBalanceProps extends BalancedParty {
  /** Beside a list of open bills: they may be settled by an advance or a return. */
  evenIfNone?: boolean;
}

/** What stands open with a party beside the bill on show, to the paisa as under Parties. */
export function PartyBalance({ evenIfNone, ...party }: PartyBalanceProps) {
  const account = useAccount(party);
  if (!account || (account.balance === 0 && !evenIfNone)) return null;
  const { type, balance } = account;
  const isOwed = type === "customer" ? balance < 0 : balance <= 0;
  return (
    <Text span inherit fw={600}>
      {translate(labels[type][isOwed ? "isOwed" : "owes"])}: <PriceText price={Math.abs(balance)} />
    </Text>
  );
}

interface BalanceAdviceProps extends BalancedParty {
  type: VoucherType;
  /** What the bill on show leaves unpaid. */
  open?: number;
}

/** What the balance means for a bill of this type. */
export function BalanceAdvice({ type, open = 0, ...party }: BalanceAdviceProps) {
  const account = useAccount(party);
  if (!account) return null;
  const { balance, owesFees } = account;
  if (account.type === "supplier") {
    return type === "purchase_invoice" && balance > 0 && translate("After an advance, pay only the rest.");
  }
  if (type === "sales_return" || type === "credit_note") {
    const leavesAdvance = open > 0 && balance < open;
    return leavesAdvance && translate("If you gave money back, enter the amount, or it counts as an advance.");
  }
  if (type !== "sales_invoice" || balance === 0) return null;
  if (balance < 0) return translate("After an advance, take only the rest, and type that amount.");
  return owesFees
    ? translate("A member's fee is paid under Subscriptions, Invoices.")
    : translate("Take an old balance under Payment In, not here. For a month: Generate Statement.");
}
