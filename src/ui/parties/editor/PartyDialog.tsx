/*
 * Creates or edits a party in one form that is spread over tabs, and resolves to its opener with
 * the saved record. Addresses are edited in a second dialog and come back into this form's list;
 * they are stored only when the whole party is saved. Saving validates, asks about a changed
 * opening balance where a party exists already, dispatches the create or the edit action, and
 * closes with what that returns. The form's initial values serve as the record of what was opened,
 * which the edit is compared with.
 */
import { Button, SimpleGrid, Tabs, Text } from "@mantine/core";
import { useForm } from "@mantine/form";
import { IconMapPin, IconPencil, IconTrash } from "@tabler/icons-react";
import { useRef, useState } from "react";
import type { PartyGraph, PartyType } from "#shared/records/index.ts";
import { CustomAttributeFields, useAttributeDefinitions } from "#ui/attributes/index.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { AddressCard } from "./AddressCard.tsx";
import { AddressDetailsDialog } from "./AddressDetailsDialog.tsx";
import { createParty, saveEditedParty } from "./actions.ts";
import { confirmOpening } from "./confirmOpening.tsx";
import { GeneralFields } from "./GeneralFields.tsx";
import { type AddressForm, addressFormOf, type PartyForm, partyFormOf, withAddress } from "./partyForm.ts";
import { partyRules } from "./rules.ts";

export interface PartyDialogOptions {
  /** The party to edit; without one, a new party is made. */
  party?: PartyGraph;
  /** The type that a new party starts with. */
  type?: PartyType;
  /** The text typed into a search: the new party's phone number or name. */
  autoFill?: string;
  /**
   * The tab shown first, which is "general" unless given. With "address" the focus goes to that
   * tab as well.
   */
  tab?: "general" | "address";
  /** Saving an address saves the party and closes the dialog, for a form that only waits for that address. */
  savesWithAddress?: boolean;
}

/**
 * `onClose` gets the saved party, or nothing when the dialog is cancelled.
 */
type PartyDialogProps = PartyDialogOptions & { onClose(saved?: PartyGraph): void };

export function PartyDialog({ party, type, autoFill, tab = "general", savesWithAddress, onClose }: PartyDialogProps) {
  const dispatch = useAppDispatch();
  const [activeTab, setActiveTab] = useState<string | null>(tab);
  // The tab for attributes is offered only when at least one is defined for parties.
  const hasAttributes = useAttributeDefinitions("party").length > 0;
  // An edit ignores `type` and `autoFill`, as `partyFormOf` uses them only where there is no
  // stored party.
  const form = useForm<PartyForm>({ initialValues: partyFormOf(party, type, autoFill), validate: partyRules });
  // Gives `editAddress` a way to the form element around the tabs.
  const tabs = useRef<HTMLDivElement>(null);
  const addresses = form.values.party_address;

  async function save() {
    // Every field that `partyRules` checks is on the general tab, so that tab is opened to bring
    // the messages into view. The dialog stays open.
    if (form.validate().hasErrors) return setActiveTab("general");
    const values = form.getValues();
    // Turning back in the question leaves the dialog open with everything typed. A new party has
    // no bills yet, so it isn't asked about.
    if (party && !(await confirmOpening(party.id, form.getInitialValues(), values))) return;
    // The edit sends the opened values along with the current ones, so that only the differences
    // are written over the stored party.
    const saving = party
      ? dispatch(saveEditedParty({ id: party.id, opened: form.getInitialValues(), form: values }))
      : dispatch(createParty(values));
    // `unwrap` throws when the action failed, so a failed save never closes the dialog as if it
    // had succeeded.
    onClose(await saving.unwrap());
  }

  // Takes the place of an existing address, or the length of the list for a new one. With two
  // addresses, index 2 finds none, so a blank form is opened and `withAddress` appends the result.
  async function editAddress(index: number) {
    const saved = await openDialog<AddressForm>((close) => (
      <AddressDetailsDialog
        address={addresses[index] ?? addressFormOf()}
        partyPhone={form.values.phone_number}
        onClose={close}
      />
    ));
    // A cancelled address leaves the list untouched and also doesn't trigger `savesWithAddress`.
    if (!saved) return;
    // Goes through `withAddress` because a new default has to clear the mark on the others.
    form.setFieldValue("party_address", withAddress(addresses, index, saved));
    // Submits the enclosing form, so the party goes through `save` with its validation and
    // questions. If a rule fails, the dialog stays open on the general tab.
    if (savesWithAddress) tabs.current?.closest("form")?.requestSubmit();
  }

  // Deleting removes the address from the form's list only; the stored party changes when the form
  // is saved.
  const addressActions = (index: number) => (
    <>
      <IconButton label="Edit" icon={IconPencil} onClick={() => editAddress(index)} />
      <IconButton
        label="Delete"
        icon={IconTrash}
        color="red"
        deletesAtOnce
        onClick={() => form.removeListItem("party_address", index)}
      />
    </>
  );

  return (
    <FormDialog
      title={party ? "Edit Party" : "Create Party"}
      size={720}
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={() => onClose()}
    >
      <Tabs ref={tabs} value={activeTab} onChange={setActiveTab} mih={340} styles={{ panel: { paddingTop: 12 } }}>
        <Tabs.List>
          <Tabs.Tab value="general" c={Object.keys(form.errors).length > 0 ? "red" : undefined}>
            {translate("General Details")}
            <Text span inherit c="red" ml={4} aria-hidden>
              *
            </Text>
          </Tabs.Tab>
          <Tabs.Tab value="address" data-autofocus={tab === "address" || undefined}>
            {translate("Address Details")}
          </Tabs.Tab>
          {hasAttributes && <Tabs.Tab value="attributes">{translate("Attributes")}</Tabs.Tab>}
        </Tabs.List>
        <Tabs.Panel value="general">
          <GeneralFields form={form} />
        </Tabs.Panel>
        <Tabs.Panel value="address">
          <Button variant="light" mb="sm" onClick={() => editAddress(addresses.length)}>
            {translate("+ Add")}
          </Button>
          {addresses.length === 0 && <EmptyState icon={IconMapPin} message="No Address" />}
          <SimpleGrid cols={2} spacing="sm">
            {addresses.map((address, index) => (
              <AddressCard
                // biome-ignore lint/suspicious/noArrayIndexKey: an address of the form is known by its place alone
                key={index}
                address={address}
                index={index}
                isDefault={address.status}
                actions={addressActions(index)}
              />
            ))}
          </SimpleGrid>
        </Tabs.Panel>
        <Tabs.Panel value="attributes">
          <CustomAttributeFields
            resource="party"
            value={form.values.custom_attributes}
            onChange={(text) => form.setFieldValue("custom_attributes", text)}
          />
        </Tabs.Panel>
      </Tabs>
    </FormDialog>
  );
}
