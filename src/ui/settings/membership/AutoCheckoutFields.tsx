/*
 * Edits the auto checkout of attendance through a switch and, while that is on, an hour and a
 * minute select. It holds no state: the values come from the parent, and a change goes back as
 * just the fields it touches.
 */
import { Select, SimpleGrid, Text } from "@mantine/core";
import { translate } from "#ui/i18n/index.ts";
import { SettingToggleRow } from "../frame/SettingToggleRow.tsx";

interface AutoCheckout {
  auto_checkout_enable: number;
  auto_checkout_hours: number;
  auto_checkout_minutes: number;
}

/**
 * Switching on starts at 1 hour 30 minutes. Switching off zeroes the duration too, so an earlier
 * one does not return later.
 */
const switchedOn = { auto_checkout_enable: 1, auto_checkout_hours: 1, auto_checkout_minutes: 30 };
const switchedOff = { auto_checkout_enable: 0, auto_checkout_hours: 0, auto_checkout_minutes: 0 };
/**
 * Includes both ends: upTo(59) gives the 60 numbers from 0 to 59.
 */
const upTo = (last: number) => Array.from({ length: last + 1 }, (_, count) => count);

/**
 * Leaves out a part that is zero, so 1 and 30 give "1 hour 30 minutes", 2 and 0 give "2 hours",
 * and two zeros give "--".
 */
function durationText(hours: number, minutes: number): string {
  const parts = [
    hours > 0 && `${hours} ${hours > 1 ? translate("hours") : translate("hour")}`,
    minutes > 0 && `${minutes} ${minutes > 1 ? translate("minutes") : translate("minute")}`,
  ];
  return parts.filter(Boolean).join(" ") || "--";
}

export function AutoCheckoutFields({
  values,
  onChange,
}: {
  values: AutoCheckout;
  onChange(changes: Partial<AutoCheckout>): void;
}) {
  // The flag must be the number 1 for the selects to show; "1" or true would keep them hidden.
  const { auto_checkout_enable: isOn, auto_checkout_hours: hours, auto_checkout_minutes: minutes } = values;
  return (
    <>
      <SettingToggleRow
        label="Attendance Auto Checkout"
        value={isOn}
        onChange={(on) => onChange(on ? switchedOn : switchedOff)}
      />
      {isOn === 1 && (
        <>
          <SimpleGrid cols={2}>
            <Select
              label={translate("Hours")}
              data={upTo(24)}
              value={hours}
              onChange={(count) => onChange({ auto_checkout_hours: count ?? 0 })}
            />
            <Select
              label={translate("Minutes")}
              data={upTo(59)}
              value={minutes}
              onChange={(count) => onChange({ auto_checkout_minutes: count ?? 0 })}
            />
          </SimpleGrid>
          <Text>{`${translate("Total Hours:")} ${durationText(hours, minutes)}`}</Text>
          <Text c="dimmed">
            {`${translate("Member will be auto checkedout after ")}${hours}${translate(" hour(s) ")}${minutes}${translate(" minute(s)")}`}
          </Text>
        </>
      )}
    </>
  );
}
