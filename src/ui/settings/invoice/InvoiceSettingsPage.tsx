/*
 * Edits what goes onto invoices: terms, bank details, a note, a signature, a UPI ID and the print
 * options. `seed` turns the stored settings into texts and numeric flags, the fields write to the
 * form, and Save sends what changed. The tables at the top feed the seed, and the one for the bank
 * also draws its inputs. Most switches get their value and handler from `flag`, while the one for
 * print preferences also resets the copies when it goes off.
 */
import { Input, Paper, SimpleGrid, Stack, Text, Textarea, TextInput } from "@mantine/core";
import { isUpiId, upiPaymentLink } from "#shared/printing/upi.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { IFSC_PATTERN } from "#shared/values/identifiers.ts";
import { codeInput, limited } from "#ui/core/kit/fields/inputFilters.ts";
import { optionalMatch } from "#ui/core/kit/fields/rules.ts";
import { QrCode } from "#ui/core/kit/images/QrCode.tsx";
import { translate } from "#ui/i18n/index.ts";
import { ImageField } from "../frame/ImageField.tsx";
import { SettingsPage, SettingsSection } from "../frame/SettingsPage.tsx";
import { SettingToggleRow } from "../frame/SettingToggleRow.tsx";
import { numberFlag, numberFlagsOf, textsOf } from "../frame/seeding.ts";
import { useSettingsForm } from "../frame/useSettingsForm.ts";

/**
 * A `codeLength` marks a field as a code: its input then goes through `codeInput` and is limited
 * to that length. The fields without one take the form's plain input props.
 */
const bankFields = [
  { key: "account_number", label: "Account Number", placeholder: "Enter your account number", codeLength: 17 },
  { key: "card_holder_name", label: "Account Holders Name", placeholder: "Enter your name" },
  { key: "ifsc_code", label: "IFSC Code", placeholder: "Enter IFSC Code", codeLength: 11 },
  { key: "bank", label: "Bank", placeholder: "Enter Bank name" },
  { key: "branch_name", label: "Branch Name", placeholder: "Enter Branch name" },
] as const;

/**
 * A key has to stand here to be seeded and to be accepted by `flag`. `print_original_copy` has no
 * switch of its own and changes only through `originalOnly`.
 */
const printFlags = [
  "is_thermal_print",
  "print_preferences_enable",
  "print_original_copy",
  "print_transporter_copy",
  "print_supplier_copy",
  "enable_product_attribute_thermal",
  "enable_terms_and_condition_thermal",
] as const;

/**
 * The flags are spread into a new array because `numberFlagsOf` takes a mutable one, and `as
 * const` makes the table readonly.
 */
const seed = (settings: BusinessSettings) => ({
  ...textsOf(settings, [
    ...bankFields.map(({ key }) => key),
    "notes",
    "upi_payment",
    "terms_and_conditions",
    "signature",
  ]),
  ...numberFlagsOf(settings, [...printFlags]),
});

/**
 * Set as a whole when print preferences are switched off. If the transporter copy was at 1, it
 * drops to 0, so switching the preferences on again starts with both extra copies off.
 */
const originalOnly = {
  print_preferences_enable: 0,
  print_original_copy: 1,
  print_transporter_copy: 0,
  print_supplier_copy: 0,
};

export default function InvoiceSettingsPage() {
  // The rules stay quiet until the first Save, since an account number being typed is too short up
  // to its eighth character. After that they are checked on each change. An account number of 7
  // characters is refused and one of 8 passes.
  const { form, page } = useSettingsForm({
    seed,
    validate: {
      account_number: optionalMatch(/^.{8,}$/, { message: "Account Number must be at least 8 digits" }),
      ifsc_code: optionalMatch(IFSC_PATTERN, { message: "Invalid IFSC Code" }),
    },
    quietUntilSave: true,
    success: "Bank Details Updated Successfully",
  });
  // Makes the value and handler of one switch, to be spread on its row. The handler stores 0 or 1,
  // the kind that `seed` produces, so a flag switched there and back equals its seeded value
  // again.
  const flag = (key: (typeof printFlags)[number]) => ({
    value: form.values[key],
    onChange: (isOn: boolean) => form.setFieldValue(key, numberFlag(isOn)),
  });
  // Spread on both extra copies, so that their hint stays the same.
  const copy = { hint: "You can override this during print or download" };

  // `codeLength` is gathered into `code`, which keeps it from reaching the input as an unknown
  // prop. The QR code is drawn from the UPI ID as typed, before any save, and only while `isUpiId`
  // accepts it. Switching print preferences on sets that flag alone, as `setValues` merges a
  // partial object into the form. The extra copies show only while the flag is strictly the number
  // 1, so a text "1" would hide them, and the numeric seed matters here.
  return (
    <SettingsPage title="Invoice Settings" {...page}>
      <Text c="dimmed">
        <b>{translate("Note")}</b> {translate("The below values will be shown on your invoices")}
      </Text>
      <SimpleGrid cols={2} spacing="xl">
        <Stack gap="lg">
          <Textarea
            label={translate("Terms and Conditions")}
            placeholder={translate("Enter Terms and Conditions")}
            rows={3}
            {...form.getInputProps("terms_and_conditions")}
          />
          <SettingsSection title="Bank Details">
            {bankFields.map(({ key, label, placeholder, ...code }) => (
              <TextInput
                key={key}
                label={translate(label)}
                placeholder={translate(placeholder)}
                {...("codeLength" in code
                  ? limited(codeInput(form.getInputProps(key)), code.codeLength)
                  : form.getInputProps(key))}
              />
            ))}
            <Textarea
              label={translate("Note")}
              placeholder={translate("Enter your note")}
              {...form.getInputProps("notes")}
            />
          </SettingsSection>
        </Stack>
        <Stack gap="lg">
          <ImageField
            label="Signature"
            value={form.values.signature}
            onChange={(png) => form.setFieldValue("signature", png)}
          />
          <SettingsSection title="Payment Details">
            <TextInput
              label={translate("Payment UPI ID")}
              placeholder={translate("Enter UPI ID")}
              {...form.getInputProps("upi_payment")}
            />
            {isUpiId(form.values.upi_payment) && (
              <Input.Wrapper label={translate("Preview")} labelElement="div">
                <QrCode text={upiPaymentLink(form.values.upi_payment)} size={112} />
              </Input.Wrapper>
            )}
          </SettingsSection>
          <SettingsSection title="Print Settings">
            <SettingToggleRow label="Enable Thermal Printer" {...flag("is_thermal_print")} />
            <SettingToggleRow
              label="Print Preferences"
              description="Original, Duplicate, Triplicate"
              value={form.values.print_preferences_enable}
              onChange={(isOn) => form.setValues(isOn ? { print_preferences_enable: 1 } : originalOnly)}
            />
            {form.values.print_preferences_enable === 1 && (
              <Paper withBorder p="sm" component={Stack} gap="sm">
                <SettingToggleRow
                  label="Duplicate for Transporter"
                  description="Used during goods transport"
                  {...copy}
                  {...flag("print_transporter_copy")}
                />
                <SettingToggleRow
                  label="Triplicate for Supplier"
                  description="For supplier/internal records"
                  {...copy}
                  {...flag("print_supplier_copy")}
                />
              </Paper>
            )}
          </SettingsSection>
          <SettingsSection title="Print Content" description="Choose optional content for thermal invoices">
            <SettingToggleRow
              label="Product Custom Attributes"
              description="Show product custom attributes on thermal invoices"
              {...flag("enable_product_attribute_thermal")}
            />
            <SettingToggleRow
              label="Terms and Conditions"
              description="Show terms and conditions on thermal invoices"
              {...flag("enable_terms_and_condition_thermal")}
            />
          </SettingsSection>
        </Stack>
      </SimpleGrid>
    </SettingsPage>
  );
}
