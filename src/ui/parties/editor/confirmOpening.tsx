import { Text } from "@mantine/core";
import { sumMoney } from "#shared/values/money.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { translate } from "#ui/i18n/index.ts";
import { BalanceText } from "../directory/BalanceText.tsx";
import { openingOf, type PartyForm } from "./partyForm.ts";

/**
 * What is carried forward to a new page of a credit book is in the balance already, if the party's bills are. False when the
 * user turns back.
 */
export async function confirmOpening(partyId: number, opened: PartyForm, form: PartyForm): Promise<boolean> {
  const [before, opening] = [openingOf(opened), openingOf(form)];
  if (opening === 0 || opening === before) return true;
  if ((await dataOf(api.getPartyLedger(partyId))).length === 0) return true;
  const balance = await dataOf(api.getPartyBalance(partyId));
  return confirm({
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
  });
}
