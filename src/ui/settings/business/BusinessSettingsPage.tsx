/*
 * Edits the company's details, tax numbers and address. useSettingsForm seeds the form from the
 * stored settings, validates it and passes the changes through complete, which may ask the user
 * about the home state and GST before they are saved. The page itself holds no state beyond that
 * form.
 */
import { SimpleGrid, Textarea, TextInput } from "@mantine/core";
import { GSTIN_PATTERN, PAN_PATTERN, PHONE_PATTERN } from "#shared/values/identifiers.ts";
import { askHomeState } from "#ui/core/kit/dialogs/askHomeState.tsx";
import { capitalsInput, digitInput, limited, phoneInput } from "#ui/core/kit/fields/inputFilters.ts";
import { optionalMatch } from "#ui/core/kit/fields/rules.ts";
import { StateSelect } from "#ui/core/kit/fields/StateSelect.tsx";
import { selectIsGstEnabled, useSettings } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { ImageField } from "../frame/ImageField.tsx";
import { SettingsPage, SettingsSection } from "../frame/SettingsPage.tsx";
import { textFlag, textsOf } from "../frame/seeding.ts";
import { useSettingsForm } from "../frame/useSettingsForm.ts";
import { askToSwitchGst } from "../tax/askToSwitchGst.ts";

export default function BusinessSettingsPage() {
  const isGstEnabled = useAppSelector(selectIsGstEnabled);
  // The stored GSTIN tells a first registration from a correction: replacing one number with
  // another does not raise the GST question.
  const { gstin: storedGstin } = useSettings();
  const { form, page } = useSettingsForm({
    // Except for the logo, which is set through setFieldValue, each name here is also the one an
    // input below passes to getInputProps. A new input needs its field seeded here.
    seed: (settings) => ({
      ...textsOf(settings, [
        "logo",
        "business_name",
        "business_phone",
        "gstin",
        "pan",
        "business_address",
        "city",
        "pincode",
      ]),
      place_of_supply: settings.place_of_supply,
      state: settings.state,
    }),
    validate: {
      business_phone: optionalMatch(PHONE_PATTERN, { message: "phoneNumberMustBeTenDigits" }),
      gstin: optionalMatch(GSTIN_PATTERN, { message: "Invalid GSTIN" }),
      pan: optionalMatch(PAN_PATTERN, { message: "Invalid PAN number" }),
    },
    // Runs the questions in order, home state first, and returns the changes to save. Dismissing
    // either question returns undefined, before the form has been touched.
    async complete(changes, { gstin, place_of_supply }) {
      const home = await askHomeState(gstin, place_of_supply);
      if (!home) return undefined;
      // Who has just registered owes GST on every bill from now on, but for the composition scheme.
      const hasRegistered = gstin && !storedGstin && !isGstEnabled;
      // Three outcomes matter: a truthy answer adds gst_enable, false saves without it, and
      // undefined stops. With no new registration the question is skipped, and the value is false
      // or the empty GSTIN, neither of which is undefined. So gstin must be a string, as an
      // undefined one would stop the save.
      const enablesGst = hasRegistered && (await askToSwitchGst(true, { cancelLabel: "Save as it is" }));
      if (enablesGst === undefined) return undefined;
      // Set just when the answer differs from the form. If the form says Kerala and the answer is
      // Goa, Goa goes into both the visible field and the saved changes.
      const place = home.state === place_of_supply ? {} : { place_of_supply: home.state };
      form.setValues(place);
      // The order of the spreads matters: place comes after changes, so the confirmed state wins
      // over the one typed. Spreading false or an empty string adds nothing.
      return { ...changes, ...place, ...(enablesGst && { gst_enable: textFlag(true) }) };
    },
    success: "Company Details Updated Successfully",
  });

  return (
    <SettingsPage title="Business Settings" {...page}>
      <SimpleGrid cols={2} spacing="xl">
        <SettingsSection title="Business Details">
          <ImageField
            label="Business Logo"
            value={form.values.logo}
            onChange={(logo) => form.setFieldValue("logo", logo)}
          />
          <TextInput
            label={translate("Business Name")}
            placeholder={translate("Enter your business name")}
            {...form.getInputProps("business_name")}
          />
          <TextInput
            label={translate("Business Phone Number")}
            placeholder={translate("Enter your Phone Number")}
            {...phoneInput(form.getInputProps("business_phone"))}
          />
          <TextInput
            label={translate("GSTIN")}
            placeholder={translate("Enter your GST Number")}
            {...capitalsInput(form.getInputProps("gstin"))}
          />
          <TextInput
            label={translate("PAN Number")}
            placeholder={translate("Enter your PAN Number")}
            {...capitalsInput(form.getInputProps("pan"))}
          />
          <StateSelect label={translate("PLACE OF SUPPLY")} {...form.getInputProps("place_of_supply")} />
        </SettingsSection>
        <SettingsSection title="Address Details">
          <Textarea
            label={translate("Business Address")}
            placeholder={translate("Enter business address")}
            rows={2}
            {...form.getInputProps("business_address")}
          />
          <TextInput label={translate("City")} placeholder={translate("Enter City")} {...form.getInputProps("city")} />
          <TextInput
            label={translate("Pincode")}
            placeholder={translate("Enter Pincode")}
            {...limited(digitInput(form.getInputProps("pincode")), 6)}
          />
          <StateSelect label={translate("State")} {...form.getInputProps("state")} />
        </SettingsSection>
      </SimpleGrid>
    </SettingsPage>
  );
}
