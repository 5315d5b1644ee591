/*
 * Edits the membership rules of a business: payment terms, group size and discounts, auto checkout
 * and the look of the card. The stored settings are converted into form values, and most inputs
 * bind to these by key. The checkout fields and the card preview are handed the form's values as a
 * whole, so the card changes colour while the user is still choosing. Saving is left to the shared
 * settings form.
 */
import { ColorInput, Group, Input, SimpleGrid, Stack } from "@mantine/core";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { toNumber } from "#shared/values/money.ts";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { belowHundred } from "#ui/core/kit/fields/rules.ts";
import { translate } from "#ui/i18n/index.ts";
import { SettingsPage, SettingsSection } from "../frame/SettingsPage.tsx";
import { numberFlagsOf, numbersOf, textsOf } from "../frame/seeding.ts";
import { useSettingsForm } from "../frame/useSettingsForm.ts";
import { AutoCheckoutFields } from "./AutoCheckoutFields.tsx";
import { MembershipCardPreview } from "./MembershipCardPreview.tsx";

/**
 * These keys feed the seed, the validation and the inputs, so an entry added here reaches all
 * three. The list ends at four members, the largest group that the max_members rule accepts.
 */
const groupDiscounts = [
  { key: "group_discount_2_members", label: "2 Members (%)" },
  { key: "group_discount_3_members", label: "3 Members (%)" },
  { key: "group_discount_4_members", label: "4 Members (%)" },
] as const;

/**
 * The keys are the names of settings and also the prop names of MembershipCardPreview, so renaming
 * one here alone would break the link between the input and the card.
 */
const cardColors = [
  { key: "color1", label: "Select First Color" },
  { key: "color2", label: "Select Second Color" },
  { key: "textColor", label: "Select Text Color" },
] as const;

/**
 * Brings the stored settings into the types that the fields work with. The checkout flag has to
 * become a number, because AutoCheckoutFields compares it strictly with 1. Hours and minutes go
 * through toNumber, since the duration text compares them and the selects hold numbers.
 */
const seed = (settings: BusinessSettings) => ({
  ...textsOf(
    settings,
    cardColors.map(({ key }) => key),
  ),
  ...numbersOf(settings, ["due_days", "grace_period", "max_members", ...groupDiscounts.map(({ key }) => key)]),
  ...numberFlagsOf(settings, ["auto_checkout_enable"]),
  auto_checkout_hours: toNumber(settings.auto_checkout_hours),
  auto_checkout_minutes: toNumber(settings.auto_checkout_minutes),
});

export default function MembershipSettingsPage() {
  // Each discount key gets the belowHundred rule, built from the table so that validation and
  // inputs cannot drift apart. The three checkout fields form one group, as the switch writes all
  // of them at once.
  const { form, page } = useSettingsForm({
    seed,
    validate: {
      // Limits only the upper end: 4 passes and 5 gets the message.
      max_members: (most) => (toNumber(most) > 4 ? translate("Maximum members cannot be greater than 4") : null),
      ...Object.fromEntries(groupDiscounts.map(({ key }) => [key, belowHundred])),
    },
    groups: [["auto_checkout_enable", "auto_checkout_hours", "auto_checkout_minutes"]],
    success: "Settings saved Successfully",
  });

  // The checkout fields send partial changes, which setValues merges into the form, so a new
  // minute count leaves the hours and the other settings as they are. The card preview gets all
  // values spread over it and reads just its three colours.
  return (
    <SettingsPage title="Subscription Settings" {...page}>
      <Group align="flex-start" gap="xl" wrap="nowrap">
        <Stack gap="lg" flex={1}>
          <SettingsSection title="General">
            <FigureInput
              decimals={0}
              label={translate("Due Days")}
              description={translate("Days allowed to pay after the invoice date")}
              placeholder={translate("Enter due days")}
              {...form.getInputProps("due_days")}
            />
            <FigureInput
              decimals={0}
              label={translate("Grace Period")}
              description={
                <>
                  <span>{translate("Extra days after due date before suspension")}</span>
                  <br />
                  <span>{translate("If it is empty, unpaid members stay active and are billed on.")}</span>
                </>
              }
              placeholder={translate("Enter grace period")}
              {...form.getInputProps("grace_period")}
            />
          </SettingsSection>
          <SettingsSection title="Group Membership">
            <FigureInput
              decimals={0}
              label={translate("Maximum Members")}
              placeholder={translate("Enter maximum members")}
              {...form.getInputProps("max_members")}
            />
            <Input.Wrapper
              label={translate("Discount Rules")}
              labelElement="div"
              description={translate(
                "If group membership is enabled, a discount is applied to the total amount based on the number of selected members and the configured discount percentages.",
              )}
            >
              <SimpleGrid cols={3} spacing="sm">
                {groupDiscounts.map(({ key, label }) => (
                  <FigureInput
                    key={key}
                    isPercentage
                    label={translate(label)}
                    placeholder={translate("Enter %")}
                    {...form.getInputProps(key)}
                  />
                ))}
              </SimpleGrid>
            </Input.Wrapper>
          </SettingsSection>
          <SettingsSection title="Attendance">
            <AutoCheckoutFields values={form.values} onChange={form.setValues} />
          </SettingsSection>
        </Stack>
        <Stack gap="lg">
          <SettingsSection title="Membership Card">
            <MembershipCardPreview {...form.values} />
          </SettingsSection>
          <SettingsSection title="Membership Card Colors">
            {cardColors.map(({ key, label }) => (
              <ColorInput key={key} label={translate(label)} withEyeDropper={false} {...form.getInputProps(key)} />
            ))}
          </SettingsSection>
        </Stack>
      </Group>
    </SettingsPage>
  );
}
