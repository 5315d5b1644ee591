import { Group, Text } from "@mantine/core";
import { type ComponentProps, useEffect, useMemo, useState } from "react";
import type { OfferedParty } from "#shared/records/index.ts";
import { isWalkIn } from "#shared/records/parties.ts";
import { searchedText } from "#shared/values/identifiers.ts";
import { api, dataOf, logError } from "#ui/core/bridge.ts";
import { Picker, type PickerKind } from "#ui/core/kit/fields/Picker.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { BalanceText } from "./BalanceText.tsx";
import { partyChoices } from "./store.ts";

/** A whole party and a light row both fit. */
export type PartyChoice = Omit<OfferedParty, "type">;

const TYPING_PAUSE_MS = 200;

/** Read for the options on show only, once the typing pauses: all balances together would cost a pass over the books. */
function OptionBalance({ partyId }: { partyId: number }) {
  const [balance, setBalance] = useState(0);
  useEffect(() => {
    const read = () =>
      dataOf(api.getPartyBalance(partyId)).then(setBalance, (error) => logError("Error while fetching party", error));
    const timer = setTimeout(read, TYPING_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [partyId]);
  return balance === 0 ? null : <BalanceText balance={balance} fz="xs" bg="white" px={6} bdrs="sm" />;
}

const partyKind: PickerKind<PartyChoice> = {
  labelOf: (party) => party.name || party.phone_number || "",
  keywordsOf: (party) => [party.name, party.phone_number],
  readTyped: searchedText,
  isPerson: true,
  renderOption: (party) => (
    <>
      <Text inherit truncate fw={500}>
        {party.name}
      </Text>
      {/* The balance leaves the name its whole line: in Tamil it takes half of it. */}
      <Group gap="sm" justify="space-between" wrap="nowrap">
        {party.phone_number && (
          <Text size="xs" opacity={0.7} textWrap="nowrap">
            {translate("Phone")}: {party.phone_number}
          </Text>
        )}
        {!isWalkIn(party) && <OptionBalance key={party.id} partyId={party.id} />}
      </Group>
    </>
  ),
};

type PartyPickerProps = Omit<ComponentProps<typeof Picker<PartyChoice>>, "kind" | "options"> & {
  /** Leaves out the suppliers and the walk-in customer. */
  customersOnly?: boolean;
};

/** Picks one of all parties by its name or phone number. */
export function PartyPicker({ customersOnly, ...props }: PartyPickerProps) {
  const { data, error } = useQuery(partyChoices);
  const offered = useMemo(
    () => (customersOnly ? data?.filter((party) => party.type === "customer" && !isWalkIn(party)) : data),
    [data, customersOnly],
  );
  return (
    <Picker
      placeholder={translate("Search by Name / Phone number")}
      {...props}
      kind={partyKind}
      options={offered}
      error={props.error ?? (error && translate(error))}
    />
  );
}
