/*
 * Shows and changes the billing and shipping addresses of the bill being entered. The two blocks
 * keep no state: they draw from the editor's bill, and a picked, typed or cleared address goes
 * through setAddresses inside the editor's change, after which the blocks draw the new bill. Both
 * share the same address text, picker and links. Edit takes another path, through usePartyChoice,
 * and concerns the party rather than the bill's copy of an address.
 */
import { Checkbox, Group, Stack, Switch, Text, Tooltip } from "@mantine/core";
import { IconHelpCircle } from "@tabler/icons-react";
import { stateName } from "#shared/gst/states.ts";
import { Picker, type PickerKind } from "#ui/core/kit/fields/Picker.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { BillAddress } from "../../sale/bill.ts";
import { setAddresses, toBillAddress } from "../../sale/header.ts";
import { BlockHeading, LinkButton } from "../parts.tsx";
import type { BillEditor } from "../useBillEditor.ts";
import { usePartyChoice } from "./usePartyChoice.ts";

function AddressText({ name, address, city, state, pincode, phone_number }: BillAddress) {
  // Empty parts drop out before each join, so no stray comma or dash stays behind. City "Pune",
  // state name "Maharashtra" and pincode "411001" without an address line give "Pune, Maharashtra
  // - 411001"; a pincode alone appears without the dash.
  const place = [address, city, stateName(state)].filter(Boolean).join(", ");
  return (
    <Text component="div" size="xs" style={{ overflowWrap: "anywhere" }}>
      <b>{name}</b>
      <div>{[place, pincode].filter(Boolean).join(" - ")}</div>
      {phone_number && <div>{`${translate("Phone")}: ${phone_number}`}</div>}
    </Text>
  );
}

const addressKind: PickerKind<BillAddress> = {
  labelOf: (entry) => entry.address ?? "",
  keywordsOf: (entry) => [entry.address, entry.name, entry.city, stateName(entry.state)],
  renderOption: (entry) => <AddressText {...entry} />,
  empty: "No results found",
};

interface AddressChoiceProps {
  label: string;
  editor: BillEditor;
  address: BillAddress | null;
  onChange(address: BillAddress | null): void;
}

/**
 * False for a bill without a party as well as for a party whose list is missing or empty.
 */
const hasAddresses = ({ bill }: BillEditor) => Boolean(bill.party?.party_addresses?.length);

/** The chosen address; else a search over the party's own, which also takes one for this bill alone. */
function AddressChoice({ label, editor, address, onChange }: AddressChoiceProps) {
  const { party } = editor.bill;
  // A chosen address takes the place of the search, so picking another from the list means
  // clearing this one first.
  if (address) return <AddressText {...address} />;
  // The picker's value is fixed at null because it is drawn only while nothing is chosen. A pick
  // leaves through onChange, and the next render shows the address text instead.
  return (
    <Picker<BillAddress>
      aria-label={translate(label)}
      placeholder={translate("Search for address...")}
      kind={addressKind}
      options={party?.party_addresses ?? []}
      value={null}
      onChange={(chosen) => onChange(toBillAddress(chosen))}
      action={{
        // With nothing typed this gives the empty text itself, not a label with empty quotes.
        label: (typed) => typed && `${translate("Add")} "${typed}"`,
        // The typed text becomes the address line under the party's name; city, state and pincode
        // are not split out of it.
        run: (typed) => onChange(toBillAddress({ name: party?.name, address: typed })),
      }}
    />
  );
}

interface AddressLinksProps extends Pick<AddressChoiceProps, "address" | "onChange"> {
  /**
   * Required, so a caller that wants no Edit link has to say so with false.
   */
  onEdit: (() => void) | false;
}

function AddressLinks({ address, onChange, onEdit }: AddressLinksProps) {
  return (
    <>
      {address && <LinkButton label="Clear" onClick={() => onChange(null)} />}
      {onEdit && <LinkButton label="Edit" onClick={onEdit} />}
    </>
  );
}

export function BillToBlock({ editor }: { editor: BillEditor }) {
  const { edit } = usePartyChoice(editor);
  const onEdit = () => edit("address");
  // The flag is worked out from the same value as the address, so the two cannot disagree: Clear
  // sends null with true, a chosen address goes with false.
  const onChange = (billing: BillAddress | null) =>
    editor.change((held, rules) => setAddresses(held, { billing, isBillingCleared: billing === null }, rules));
  const choice = { editor, address: editor.bill.billing, onChange };
  // The picker appears only if there is something to show or offer. Otherwise a link to the
  // party's address form stands there.
  return (
    <Stack gap={2} role="group" aria-label={translate("BILL TO")}>
      <BlockHeading title="BILL TO">
        <AddressLinks {...choice} onEdit={onEdit} />
      </BlockHeading>
      {choice.address || hasAddresses(editor) ? (
        <AddressChoice label="Billing address" {...choice} />
      ) : (
        <LinkButton label="+ Add Address" onClick={onEdit} />
      )}
    </Stack>
  );
}

/**
 * The bill's shipTo drives the block: "billing" ticks the checkbox, "none" turns the switch on and
 * hides the checkbox, and "other" brings the address and its links. Both toggles send shipping as
 * null, so an address picked under "other" is not carried along; turning "No Shipping" on and off
 * again asks for "billing", not "other".
 */
export function ShipToBlock({ editor }: { editor: BillEditor }) {
  const { bill, change } = editor;
  const { edit } = usePartyChoice(editor);
  const set = (addresses: Parameters<typeof setAddresses>[1]) =>
    change((held, rules) => setAddresses(held, addresses, rules));
  // Sends no shipTo, as these handlers can be reached only while it is "other" already.
  const choice = { editor, address: bill.shipping, onChange: (shipping: BillAddress | null) => set({ shipping }) };
  const help = translate(
    "Turn this on when the invoice does not need a shipping address. This hides the Ship To section on the invoice.",
  );
  return (
    <Stack gap={4} role="group" aria-label={translate("SHIP TO")}>
      <BlockHeading title="SHIP TO">
        {/* A party's first address is its billing address, and no place for that of a site. */}
        {bill.shipTo === "other" && (
          <AddressLinks {...choice} onEdit={hasAddresses(editor) && (() => edit("address"))} />
        )}
      </BlockHeading>
      <Group gap="sm" style={{ rowGap: 4 }}>
        {bill.shipTo !== "none" && (
          <Checkbox
            size="xs"
            label={translate("Same As Billing")}
            checked={bill.shipTo === "billing"}
            onChange={(event) => set({ shipTo: event.currentTarget.checked ? "billing" : "other", shipping: null })}
          />
        )}
        <Group gap={4} wrap="nowrap">
          <Switch
            size="xs"
            label={translate("No Shipping")}
            checked={bill.shipTo === "none"}
            onChange={(event) => set({ shipTo: event.currentTarget.checked ? "none" : "billing", shipping: null })}
          />
          <Tooltip label={help} multiline w={260}>
            <IconHelpCircle size={15} color="var(--mantine-color-dimmed)" aria-label={translate("Help")} />
          </Tooltip>
        </Group>
      </Group>
      {bill.shipTo === "other" && <AddressChoice label="Shipping address" {...choice} />}
    </Stack>
  );
}
