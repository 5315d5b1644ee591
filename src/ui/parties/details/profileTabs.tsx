/*
 * Shows a party's own data in two tabs: its general and business details, and its addresses. Both
 * draw from the party passed in and read nothing themselves, so the caller must supply one with
 * its category and addresses loaded.
 */
import { Button, SimpleGrid } from "@mantine/core";
import { IconMapPin } from "@tabler/icons-react";
import type { PartyGraph } from "#shared/records/index.ts";
import { formatDate } from "#shared/time/dates.ts";
import { toNumber } from "#shared/values/money.ts";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { AttributesPanel } from "#ui/core/kit/figures/AttributesPanel.tsx";
import { Detail, DetailPanel } from "#ui/core/kit/figures/Detail.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { partyTypes } from "../directory/store.ts";
import { AddressCard } from "../editor/AddressCard.tsx";

export function PartyDetailsTab({ party }: { party: PartyGraph }) {
  // The sign is told by colour alone, as the amount is shown without it: -250 appears as 250 in
  // red, while 250 and 0 are both green.
  const opening = toNumber(party.opening_balance);
  return (
    <SimpleGrid cols={2} spacing="sm">
      <DetailPanel title="General Info">
        <Detail label="Party Name">{party.name}</Detail>
        <Detail label="Mobile Number">{party.phone_number}</Detail>
        <Detail label="Email">{party.email}</Detail>
        <Detail label="Customer Since">{formatDate(party.created_at)}</Detail>
        <Detail label="Opening Balance">
          <PriceText price={Math.abs(opening)} c={opening < 0 ? "red.8" : "green.8"} />
        </Detail>
        <Detail label="Party Type">{labelOf(partyTypes, party.type)}</Detail>
        <Detail label="Party Category">{party.category?.name}</Detail>
      </DetailPanel>
      <DetailPanel title="Business Details">
        <Detail label="GSTIN">{party.gstin}</Detail>
        <Detail label="PAN Number">{party.pan}</Detail>
      </DetailPanel>
      <AttributesPanel stored={party.custom_attributes} />
    </SimpleGrid>
  );
}

/**
 * The button appears only if the caller passes `onAddAddress`, so leaving it out makes the tab
 * read-only. The address's place in the array goes to the card, which numbers from it, so the
 * numbers follow the array's order and shift when an earlier address goes. With no default address
 * id, no card is marked as the default.
 */
export function PartyAddressesTab({ party, onAddAddress }: { party: PartyGraph; onAddAddress?(): unknown }) {
  return (
    <>
      {onAddAddress && (
        <Button variant="light" ml="auto" flex="none" onClick={onAddAddress}>
          {translate("+ Add Address")}
        </Button>
      )}
      {party.party_addresses.length === 0 && (
        <EmptyState icon={IconMapPin} message="No Addresses Found for this party." />
      )}
      <SimpleGrid cols={3} spacing="sm">
        {party.party_addresses.map((address, index) => (
          <AddressCard
            key={address.id}
            address={address}
            index={index}
            isDefault={address.id === party.default_address_id}
          />
        ))}
      </SimpleGrid>
    </>
  );
}
