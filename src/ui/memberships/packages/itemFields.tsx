/*
 * Draws the inputs of the one form that plans, add-ons and setup fees share. GeneralFields holds
 * what names and describes an item, while PricingFields holds price and tax and then the terms of
 * the given type, picked from termsOf. No state is kept here: each input reads from and writes to
 * the ItemForm that is passed in. Hiding an input leaves its value in the form, so itemForm.ts
 * decides at checking and saving which values count.
 */
import { Checkbox, Group, Radio, Select, Stack, Text, Textarea, TextInput } from "@mantine/core";
import type { ComponentProps, ComponentType } from "react";
import { HsnField, PriceField, TaxSelect, unitQuantityCodes, useUnitOptions } from "#ui/catalogue/index.ts";
import { Advice, advice } from "#ui/core/kit/fields/advice.tsx";
import { besideInput } from "#ui/core/kit/fields/besideInput.tsx";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { translate } from "#ui/i18n/index.ts";
import { addonTypes, type ItemForm, intervalUnits, productTypes, renewalOf } from "./itemForm.ts";
import type { ItemType } from "./itemKinds.ts";

interface FieldsProps {
  form: ItemForm;
  type: ItemType;
}

/**
 * The values are those saved as pricing_type; the labels are translated where they are shown.
 */
const pricingTypes = [
  { value: "standard", label: "Standard" },
  { value: "member_pricing", label: "Member Pricing" },
];

/**
 * The values are those that renewalOf returns, so a change of either name has to be made in both
 * places.
 */
const renewalTypes = [
  {
    value: "renews",
    label: "Auto-renews until canceled",
    message: "For ten classes, a summer camp or a term after which members decide anew, choose the other.",
  },
  { value: "expires", label: "Expires after a specified no. of billing cycle" },
];

type ChoiceProps = Omit<ComponentProps<typeof Radio.Group<string>>, "children" | "label"> & {
  label: string;
  /** A message stands below its option. */
  options: readonly { value: string; label: string; message?: string }[];
};

/**
 * Translates the label and the options itself, so callers pass plain keys. Everything else, such
 * as value, error and onChange, goes to the radio group and may come from getInputProps or be
 * written by hand.
 */
function Choice({ label, options, ...group }: ChoiceProps) {
  return (
    <Radio.Group label={translate(label)} withAsterisk {...group}>
      <Group gap="md" my={6} style={{ rowGap: 6 }}>
        {options.map(({ value, label: name, message }) => (
          <Radio key={value} value={value} label={translate(name)} description={message && translate(message)} />
        ))}
      </Group>
    </Radio.Group>
  );
}

export function GeneralFields({ form, type }: FieldsProps) {
  // Takes the unit that the form started with, not the one picked since. The hook runs for add-ons
  // too, although they use the fixed codes, because hooks may not be called conditionally.
  const usualUnits = useUnitOptions(form.getInitialValues().unit);
  const isAddon = type === "addon";
  // The HSN field appears for add-ons that are goods. Switching to service hides it but keeps what
  // was typed, so switching back shows it again; ownHsn keeps it from being saved with a service.
  return (
    <>
      <TextInput label={translate("Name")} withAsterisk autoFocus {...form.getInputProps("name")} />
      <TextInput label={translate("Code")} withAsterisk {...form.getInputProps("code")} />
      {isAddon && <Textarea label={translate("Addon Description")} rows={2} {...form.getInputProps("description")} />}
      <Select
        label={translate("Unit Name")}
        withAsterisk
        description={translate("A name of your choice to refer to one unit of the plan.")}
        data={isAddon ? unitQuantityCodes : usualUnits}
        {...form.getInputProps("unit")}
      />
      {isAddon && <Choice label="Type" options={productTypes} {...form.getInputProps("type")} />}
      {isAddon && form.values.type === "goods" && <HsnField {...form.getInputProps("hsn")} />}
    </>
  );
}

function PlanTerms({ form }: { form: ItemForm }) {
  // What is shown comes from renewalOf and not from the raw values, as renewal is null until
  // someone chooses. A new plan billed every 1 week thus shows as expiring after 1 bill, and
  // changing that to 15 days shows it as renewing.
  const { renewal, expires_after } = renewalOf(form.values);
  const isMemberPricing = form.values.pricing_type === "member_pricing";
  // Both renewal inputs write renewal and expires_after together. The choice stores the count on
  // display, so going to renewing and back keeps a count of 4. The count input stores the renewal
  // as well, since renewalOf would ignore a typed count while renewal is null. Its value and
  // onChange stand after the spread of getInputProps because the later props win.
  return (
    <>
      <div>
        <Group gap="xs" wrap="nowrap" align="flex-start">
          <Select
            flex={1}
            label={translate("Pricing Type")}
            data={translateOptions(pricingTypes)}
            {...form.getInputProps("pricing_type")}
          />
          {isMemberPricing && (
            <FigureInput
              decimals={0}
              isPercentage
              w={130}
              label={translate("Discount Rate")}
              rightSection="%"
              {...form.getInputProps("discount_rate")}
            />
          )}
        </Group>
        <Advice>{isMemberPricing && translate("It comes off all else that members buy, not off this plan.")}</Advice>
      </div>
      <FigureInput
        decimals={0}
        label={translate("Bill Every")}
        withAsterisk
        inputContainer={besideInput(
          <Select
            w={130}
            aria-label={translate("Billing period")}
            data={translateOptions(intervalUnits)}
            {...form.getInputProps("interval_unit")}
          />,
        )}
        {...form.getInputProps("interval")}
      />
      <Choice
        label="Renewal Type"
        options={renewalTypes}
        value={renewal}
        onChange={(chosen) => form.setValues({ renewal: chosen, expires_after })}
      />
      {renewal === "expires" && (
        <FigureInput
          decimals={0}
          aria-label={translate("Expires After")}
          description={translate("Number of times the customer will be billed for a subscription of this plan.")}
          {...form.getInputProps("expires_after")}
          value={expires_after}
          onChange={(bills) => form.setValues({ renewal, expires_after: bills })}
        />
      )}
    </>
  );
}

function AddonTerms({ form }: { form: ItemForm }) {
  const { addonType } = form.values;
  // The advice under the options follows the chosen type. Choosing one-time also sets
  // interval_unit to week, in the same setValues call; ownFields sends that unit along with the
  // add-on's type.
  return (
    <Choice
      label="Addon Type"
      options={addonTypes}
      {...advice(
        addonType === "one-time"
          ? translate("One-time charge, applied only in the initial billing and not included in future billing cycles.")
          : [
              translate("Addons are charged based on the subscribed plan's billing frequency."),
              translate("If the price is for a month, sell 3 of it with a plan of 3 months."),
            ].join(" "),
        3,
      )}
      value={addonType}
      onChange={(chosen) =>
        form.setValues(
          chosen === "one-time" ? { addonType: chosen, interval_unit: "week" } : { addonType: "recurring" },
        )
      }
    />
  );
}

function SetupFeeTerms({ form }: { form: ItemForm }) {
  const { is_refundable } = form.values;
  // With type "checkbox", getInputProps returns checked instead of value, which suits the boolean
  // in the form. It becomes 1 or 0 on saving.
  return (
    <Group gap="sm" mt="xs">
      <Checkbox label={translate("Is refundable ?")} {...form.getInputProps("is_refundable", { type: "checkbox" })} />
      <Text fw={600} c={is_refundable ? "green.8" : "red.7"}>
        {is_refundable ? translate("YES") : translate("NO")}
      </Text>
    </Group>
  );
}

/**
 * The Record type demands an entry for each ItemType, so a new kind of item does not compile until
 * it has its terms here.
 */
const termsOf: Record<ItemType, ComponentType<{ form: ItemForm }>> = {
  plan: PlanTerms,
  addon: AddonTerms,
  setup_fee: SetupFeeTerms,
};

export function PricingFields({ form, type }: FieldsProps) {
  // The components are defined at module level and merely looked up here. One created during
  // rendering would be a new type each time, and React would mount its inputs afresh and lose the
  // focus.
  const Terms = termsOf[type];
  return (
    <Stack gap="sm">
      <PriceField
        label="Price"
        price={form.getInputProps("sale_price")}
        taxMode={form.getInputProps("is_tax_included")}
      />
      <TaxSelect label={translate("Tax Rate")} withAsterisk {...form.getInputProps("tax_code")} />
      <Terms form={form} />
    </Stack>
  );
}
