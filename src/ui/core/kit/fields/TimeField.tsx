import { TimePicker, type TimePickerProps } from "@mantine/dates";
import { IconClock } from "@tabler/icons-react";
import { translate } from "#ui/i18n/index.ts";

/** A time of day on the 12-hour clock, picked or typed. Its value is "HH:mm", or empty while it is incomplete. */
export function TimeField({ label, value, ...picker }: TimePickerProps & { label: string }) {
  return (
    <TimePicker
      label={label}
      format="12h"
      withDropdown
      minutesStep={5}
      leftSection={<IconClock size={15} />}
      hoursInputLabel={`${label}: ${translate("Hour")}`}
      minutesInputLabel={`${label}: ${translate("Minute")}`}
      amPmInputLabel={`${label}: AM/PM`}
      {...picker}
      // An empty value would wipe out the rest of a time of which one part is typed anew.
      value={value || undefined}
    />
  );
}
