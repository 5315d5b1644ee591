/*
 * Draws the line above the cart: the bill's number, date and party, then either the customer
 * picker or that customer's balance. The texts come ready-made from `billFacts`, while `customer`
 * is the bill's own party value, which the balance needs. A click on the link only dispatches; the
 * picker appears once `partyPickerOpen` comes back as a prop.
 */
import { Anchor, Divider, Group, Text } from "@mantine/core";
import { memo } from "react";
import { onceEvenIfSlow } from "#ui/core/kit/buttons.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import type { Bill } from "#ui/vouchers/index.ts";
import type { billFacts } from "../panel/billFacts.ts";
import { CustomerBalance } from "../panel/CustomerBalance.tsx";
import { askForCustomer, CustomerPicker } from "../panel/CustomerPicker.tsx";

type PosBillHeaderProps = ReturnType<typeof billFacts> & { customer: Bill["party"]; partyPickerOpen: boolean };

export const PosBillHeader = memo(function PosBillHeader(props: PosBillHeaderProps) {
  const { number, date, party, customer, partyPickerOpen } = props;
  const dispatch = useAppDispatch();
  // Preventing the default on mouse down keeps the focus in the field that has it, and the click
  // still fires.
  return (
    <Group gap="sm" h={32} wrap="nowrap">
      <Text fw={600} flex="none">{`${translate("Bill #")}${number}`}</Text>
      <Divider orientation="vertical" my={8} />
      <Text>{date}</Text>
      <Divider orientation="vertical" my={8} />
      <Text truncate>
        {translate("Party")}: <b>{party}</b>
      </Text>
      <Anchor
        component="button"
        flex="none"
        onMouseDown={(event) => event.preventDefault()}
        onClick={onceEvenIfSlow(() => dispatch(askForCustomer(true)))}
      >
        {translate("(F2 to change)")}
      </Anchor>
      {partyPickerOpen ? <CustomerPicker /> : <CustomerBalance flex="1 0 360px" party={customer} />}
    </Group>
  );
});
