import { Group, Select, SimpleGrid, TextInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { useState } from "react";
import { stateName, stateOf } from "#shared/gst/states.ts";
import { CategorySelect } from "#ui/catalogue/index.ts";
import { MoneyInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { capitalsInput, codeInput, phoneInput } from "#ui/core/kit/fields/inputFilters.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { StateSelect } from "#ui/core/kit/fields/StateSelect.tsx";
import { translate } from "#ui/i18n/index.ts";
import { partyTypes } from "../directory/store.ts";
import { ledgerTypeOf, type PartyForm } from "./partyForm.ts";

const ledgerTypes = [
  { value: "toCollect", label: "To Collect" },
  { value: "toPay", label: "To Pay" },
] as const;

/** The state of a GSTIN. While one is typed, its first digit alone names none. */
const registeredIn = (gstin: string) => (gstin.length > 1 ? stateOf({ gstin }) : null);

export function GeneralFields({ form }: { form: UseFormReturnType<PartyForm> }) {
  const { gstin, place_of_supply } = form.values;
  const { name, phone_number } = form.getInitialValues();
  // A name that was typed into a search is here already.
  const awaitsPhone = name !== "" && !phone_number;
  /** The place of supply that was chosen last, and the state of the GSTIN that stood beside it. */
  const [chosen, setChosen] = useState(() => ({ place: place_of_supply, beside: registeredIn(gstin) }));

  function choosePlace(place: number | null) {
    setChosen({ place, beside: registeredIn(gstin) });
    form.setFieldValue("place_of_supply", place);
  }

  /** A place of supply gives way to a GSTIN of another state, or that party would be billed the wrong kind of GST. */
  function changeGstin(typed: string) {
    const counts = [null, chosen.place, chosen.beside].includes(registeredIn(typed));
    form.setFieldValue("gstin", typed);
    form.setFieldValue("place_of_supply", counts ? chosen.place : null);
  }

  return (
    <SimpleGrid cols={2} verticalSpacing="sm">
      <TextInput
        label={translate("Party Name")}
        placeholder={translate("Enter Name")}
        withAsterisk
        data-autofocus={!awaitsPhone || undefined}
        {...form.getInputProps("name")}
      />
      <TextInput
        label={translate("Mobile Number")}
        placeholder={translate("Enter Mobile Number")}
        withAsterisk
        data-autofocus={awaitsPhone || undefined}
        {...phoneInput(form.getInputProps("phone_number"))}
      />
      <TextInput label={translate("Email")} inputMode="email" {...codeInput(form.getInputProps("email"))} />
      <Group gap="sm" grow align="flex-start" wrap="nowrap">
        <MoneyInput
          allowsMinus
          label={translate("Opening Balance")}
          description={translate("From before the first bill here")}
          {...form.getInputProps("opening_balance")}
        />
        <Select
          label={translate("Balance Type")}
          data={translateOptions(ledgerTypes)}
          {...form.getInputProps("ledger_type")}
          value={ledgerTypeOf(form.values)}
          // Also the side on show can be chosen, and then stays.
          onOptionSubmit={(side) => form.setFieldValue("ledger_type", side)}
        />
      </Group>
      <Select label={translate("Party Type")} data={translateOptions(partyTypes)} {...form.getInputProps("type")} />
      <CategorySelect
        type="party"
        label="Party Category"
        value={form.values.category_id}
        onChange={(id) => form.setFieldValue("category_id", id)}
      />
      <TextInput
        label={translate("GSTIN")}
        {...capitalsInput({ ...form.getInputProps("gstin"), onChange: changeGstin })}
      />
      <TextInput label={translate("PAN Number")} {...capitalsInput(form.getInputProps("pan"))} />
      {/* Left empty, the party is billed in the state of its GSTIN. */}
      <StateSelect
        label={translate("Place of Supply")}
        placeholder={stateName(stateOf({ gstin }))}
        clearable
        {...form.getInputProps("place_of_supply")}
        onChange={choosePlace}
      />
    </SimpleGrid>
  );
}
