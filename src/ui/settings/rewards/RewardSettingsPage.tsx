/*
 * Draws the form for the reward point rules and hands loading, saving and error texts to
 * `useSettingsForm`. Values are seeded from the settings, edited in the form, and completed by
 * `withExchangeRate`, which derives the worth of one point from the pair of fields. The first
 * switch decides whether the other fields are drawn at all, so both switching and cancelling have
 * to mind texts that a field holds but the form never took.
 */
import { Divider, SimpleGrid, Stack, Text } from "@mantine/core";
import { useState } from "react";
import { isFlagOn } from "#shared/values/flags.ts";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { translate } from "#ui/i18n/index.ts";
import { SettingsPage, SettingsSection } from "../frame/SettingsPage.tsx";
import { SettingToggleRow } from "../frame/SettingToggleRow.tsx";
import { numbersOf, textFlag, textFlagsOf } from "../frame/seeding.ts";
import { useSettingsForm } from "../frame/useSettingsForm.ts";
import { withExchangeRate } from "./pointValue.ts";

export default function RewardSettingsPage() {
  // `withExchangeRate` adds `rp_exchange_rate` when the pair has changed: 100 points for 50 rupees
  // give 0.5. With rewards on it throws once rate times worth reaches 50, so 1% with a point worth
  // 100 rupees is refused. The two fields of the pair form a group because neither means anything
  // without the other.
  const { form, page } = useSettingsForm({
    seed: (settings) => ({
      ...textFlagsOf(settings, ["rp_enabled", "rp_slot_reservation"]),
      ...numbersOf(settings, ["rp_rate", "rp_min_sale_amt", "reward_point", "rp_per_ruppee", "rp_min_redeem"]),
    }),
    saveDefaultsOf: ["rp_slot_reservation"],
    groups: [["reward_point", "rp_per_ruppee"]],
    complete: withExchangeRate,
    success: "Settings Saved Successfully",
    failure: "Failed to save settings",
    loadFailure: "Failed to load reward settings",
  });
  // Read for the line under the pair, which needs both figures: 100 and 50 show "100 RP = ₹50".
  const { reward_point: points, rp_per_ruppee: rupees } = form.values;
  const { run } = useBusy();
  // Serves as the key of the Stack. A new number makes React discard the fields and mount fresh
  // ones.
  const [timesReset, setTimesReset] = useState(0);
  // Builds the `value` and `onChange` that a toggle row takes, so both switches follow the same
  // rule.
  const flag = (key: "rp_enabled" | "rp_slot_reservation") => ({
    value: form.values[key],
    // The check stands before the change: when it throws, the flag stays as it was and the fields
    // stay on the screen with their texts.
    onChange: (isOn: boolean) =>
      run(() => {
        // A text that is refused would go with its field.
        requireTakenTexts();
        form.setFieldValue(key, textFlag(isOn));
      }),
  });

  // Stands after `{...page}` in the JSX, so it is the `onCancel` that the page gets. Resetting the
  // form alone would leave refused texts in view.
  function reset() {
    form.reset();
    // A field keeps a text that it refuses, and which the form never had, until it is drawn anew.
    setTimesReset(timesReset + 1);
  }

  return (
    <SettingsPage title="Reward Settings" {...page} onCancel={reset}>
      <Stack key={timesReset} gap="lg" maw={520}>
        <SettingToggleRow label="Enable Reward Points" {...flag("rp_enabled")} />
        {isFlagOn(form.values.rp_enabled) && (
          <>
            <SettingsSection title="Rules">
              <FigureInput
                label={translate("Reward Rate")}
                description={translate(
                  "The percentage of sales amount converted into points. Ex: 1% means 1 point for every ₹100 spent.",
                )}
                isPercentage
                rightSection="%"
                {...form.getInputProps("rp_rate")}
              />
              <FigureInput
                label={translate("Minimum Sales Amount (₹)")}
                description={translate("The minimum sales amount required to earn reward points.")}
                {...form.getInputProps("rp_min_sale_amt")}
              />
              <SimpleGrid cols={2}>
                <FigureInput
                  label={translate("Reward Points")}
                  rightSection="RP"
                  {...form.getInputProps("reward_point")}
                />
                <FigureInput label={translate("rupees")} rightSection="₹" {...form.getInputProps("rp_per_ruppee")} />
              </SimpleGrid>
              {points && rupees && (
                <Text
                  size="sm"
                  c="dimmed"
                  mt="calc(-0.5 * var(--mantine-spacing-md))"
                >{`${points} RP = ₹${rupees}`}</Text>
              )}
              <FigureInput
                label={translate("Minimum Redeemable Points (RP)")}
                description={translate("The minimum number of points required before redemption is allowed.")}
                {...form.getInputProps("rp_min_redeem")}
              />
            </SettingsSection>
            <Divider />
            <SettingsSection title="Reservation">
              <SettingToggleRow
                label="Reward slot reservation"
                description="Enable to allow reward points to be earned on slot reservations."
                {...flag("rp_slot_reservation")}
              />
            </SettingsSection>
          </>
        )}
      </Stack>
    </SettingsPage>
  );
}
