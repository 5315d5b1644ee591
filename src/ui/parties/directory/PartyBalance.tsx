import { Text } from "@mantine/core";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { PartyType } from "#shared/records/index.ts";
import { isWalkIn } from "#shared/records/parties.ts";
import { subtractMoney } from "#shared/values/money.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { partyAccount } from "./store.ts";

interface Wording {
  label: string;
  /** What it means for a new bill of the type `on`. */
  message?: string;
  on?: VoucherType;
}

/** What a customer has paid ahead is what a supplier is owed. */
const wordings: Record<PartyType, Record<"owes" | "isOwed", Wording>> = {
  customer: {
    owes: {
      label: "Owed from earlier bills",
      message: "Add no old balance here. For a whole month, use Generate Statement.",
      on: "sales_invoice",
    },
    isOwed: { label: "Paid in advance", message: "After an advance, take only the rest.", on: "sales_invoice" },
  },
  supplier: {
    owes: {
      label: "Paid in advance or returned",
      message: "After an advance, pay only the rest.",
      on: "purchase_invoice",
    },
    isOwed: { label: "You owe, less returns" },
  },
};

interface BalancedParty {
  /** A customer who was typed at a counter is known by the phone number. */
  party: { id?: number; phone_number?: string | null } | null | undefined;
  /** What the bill on show has in the balance. */
  own?: number;
  /** Beside a list of open bills: they may be settled by an advance or a return. */
  evenIfNone?: boolean;
}

function useWording({ party, own = 0, evenIfNone }: BalancedParty) {
  const { id, phone_number } = party ?? {};
  const isNamed = !isWalkIn({ id }) && (id || phone_number);
  const { data } = useQuery(partyAccount, isNamed ? { id, phone_number: id ? null : phone_number } : skip);
  const balance = data ? subtractMoney(data.balance, own) : 0;
  if (!data || (balance === 0 && !evenIfNone)) return null;
  const isOwed = data.type === "customer" ? balance < 0 : balance <= 0;
  return { ...wordings[data.type][isOwed ? "isOwed" : "owes"], amount: Math.abs(balance) };
}

/** What stands open with a party beside the bill on show, to the paisa as under Parties. */
export function PartyBalance(account: BalancedParty) {
  const wording = useWording(account);
  if (!wording) return null;
  return (
    <Text span inherit fw={600}>
      {translate(wording.label)}: <PriceText price={wording.amount} />
    </Text>
  );
}

/** What the balance means for a bill of this type. */
export function BalanceAdvice({ type, ...account }: BalancedParty & { type: VoucherType }) {
  const wording = useWording(account);
  return wording?.message && wording.on === type ? translate(wording.message) : null;
}
