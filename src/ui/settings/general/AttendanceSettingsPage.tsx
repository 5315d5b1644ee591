/*
 * Edits the leave balance, the weekly days off and the working hours. The stored settings seed the
 * form, with the two figures as numbers or empty text and the days as a list of names. On Save the
 * hours are validated first, and then `complete` gives an emptied list of days the form in which
 * it is sent.
 */
import { Checkbox, Stack } from "@mantine/core";
import { settingList } from "#shared/records/settings.ts";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translate } from "#ui/i18n/index.ts";
import { SettingsPage, SettingsSection } from "../frame/SettingsPage.tsx";
import { numbersOf } from "../frame/seeding.ts";
import { useSettingsForm } from "../frame/useSettingsForm.ts";

/**
 * These names are also the values that `week_off` holds, and only the label is translated.
 * Renaming one here would leave days saved under the old name unticked.
 */
const weekdayLabels = ["Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Sunday"];

/**
 * Answers the message to show, or null when the hours are fine. The empty text has to be tested
 * first, because `Number("")` is 0 and would be reported as less than 1. Both limits are allowed:
 * 1 and 24 pass, 0 and 25 do not.
 */
function workingHoursFault(hours: number | string): string | null {
  if (hours === "") return translate("Working hours is required");
  if (Number(hours) < 1) return translate("Working hours must be at least 1");
  return Number(hours) > 24 ? translate("Working hours cannot be more than 24") : null;
}

export default function AttendanceSettingsPage() {
  const { form, page } = useSettingsForm({
    // A figure that was never stored is seeded as empty text, so its placeholder shows, while a
    // stored 0 shows as 0.
    seed: (settings) => ({
      ...numbersOf(settings, ["allowed_leaves", "default_working_hours"]),
      week_off: settingList(settings.week_off),
    }),
    validate: { default_working_hours: workingHoursFault },
    // When the last day is unticked, the empty text is sent in place of an empty list. The check
    // on `changes` keeps a list that was empty all along from being sent.
    complete: (changes, { week_off }) =>
      "week_off" in changes && week_off.length === 0 ? { ...changes, week_off: "" } : changes,
    success: "Attendance Settings Updated Successfully",
  });

  return (
    <SettingsPage title="Attendance Settings" {...page}>
      <SettingsSection title="Attendance Settings">
        <Stack maw={360}>
          <FigureInput
            label={translate("Leave Balance")}
            placeholder={translate("No Leaves")}
            description={translate("For the whole year, not a month. Further days are loss of pay.")}
            {...form.getInputProps("allowed_leaves")}
          />
          <Checkbox.Group label={translate("Week off")} {...form.getInputProps("week_off")}>
            <div style={{ columns: 2 }}>
              {weekdayLabels.map((day) => (
                <Checkbox key={day} value={day} label={translate(day)} pt="xs" />
              ))}
            </div>
          </Checkbox.Group>
          <FigureInput
            decimals={0}
            label={translate("Working Hours")}
            placeholder={translate("Eg: 8")}
            withAsterisk
            {...form.getInputProps("default_working_hours")}
          />
        </Stack>
      </SettingsSection>
    </SettingsPage>
  );
}
