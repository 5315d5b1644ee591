import { Text } from "@mantine/core";
import { sumMoney } from "#shared/values/money.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { confirm, confirmOnceADay } from "#ui/core/kit/dialogs/confirm.tsx";
import { translate } from "#ui/i18n/index.ts";
import { type LedgerLine, ledgerLines } from "../details/ledgerLines.ts";
import { BalanceText } from "../directory/BalanceText.tsx";
import { openingOf, type PartyForm } from "./partyForm.ts";

/** Whether this is a balance that the bills here have led to, as near as a book of paper tells it. */
const isOfBills = (opening: number, [_before, ...lines]: LedgerLine[]) =>
  lines.some(({ balance }) => Math.abs(balance - opening) <= Math.abs(opening) / 100);

/**
 * What is carried forward to a new page of a credit book is in the balance already, if the party's bills are. Whoever
 * brings in what was owed in the old books says so once. False when the user turns back.
 */
export async function confirmOpening(partyId: number, opened: PartyForm, form: PartyForm): Promise<boolean> {
  const [before, opening] = [openingOf(opened), openingOf(form)];
  if (opening === 0 || opening === before) return true;
  const ledger = await dataOf(api.getPartyLedger(partyId));
  if (ledger.length === 0) return true;
  const balance = await dataOf(api.getPartyBalance(partyId));
  const question = {
    title: "Counted twice?",
    message: (
      <>
        <Text>
          {translate("Balance now:")} <BalanceText balance={balance} />
        </Text>
        <Text mb="xs">
          {translate("With this opening balance:")}{" "}
          <BalanceText balance={sumMoney([balance, -before, opening])} fw={600} />
        </Text>
        {translate("This party's bills and payments here are in its balance already.")}
      </>
    ),
    confirmLabel: "Save anyway",
    danger: true,
  };
  const isCarried = isOfBills(opening, ledgerLines(before, ledger));
  return isCarried ? confirm(question) : confirmOnceADay("opening balances", question);
}
