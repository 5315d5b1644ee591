import { TimePicker, type TimePickerProps } from "@mantine/dates";
import { IconClock } from "@tabler/icons-react";
import { type FocusEvent, type KeyboardEvent, useRef } from "react";
import { translate } from "#ui/i18n/index.ts";
import { typedTime } from "./typedTime.ts";

/** What the picker's parts show of a text that names a time, be it pasted or typed. */
function partsOf({ time }: { time: string }) {
  const minutes = typedTime(time)?.minutes ?? null;
  if (minutes === null) return { hours: null, minutes: null, seconds: null, amPm: null };
  const hour = Math.floor(minutes / 60) % 24;
  return { hours: hour % 12 || 12, minutes: minutes % 60, seconds: null, amPm: hour < 12 ? "AM" : "PM" };
}

/**
 * The picker gives each key to the part that has the keyboard, which would make 8:15 of "18:15" and lose the "pm" of "6 pm".
 * So a text that leaves no doubt is pasted as a whole.
 */
function useWholeText() {
  const typed = useRef("");
  const forget = () => {
    typed.current = "";
  };
  return {
    onMouseDownCapture: forget,
    onBlurCapture({ currentTarget, relatedTarget }: FocusEvent) {
      if (!currentTarget.contains(relatedTarget)) forget();
    },
    onKeyDownCapture(event: KeyboardEvent) {
      const { key, target } = event;
      if (key === "Shift") return;
      const isCorrection = key === "Backspace";
      if ((key.length > 1 && !isCorrection) || event.ctrlKey || event.altKey || event.metaKey) return forget();
      typed.current = isCorrection ? typed.current.slice(0, -1) : typed.current + key;
      const isWhole = typedTime(typed.current)?.isCertain;
      // AM and PM change as their first letter is pressed. The second would be added to them.
      if (isWhole || (target instanceof Element && target.matches("[data-am-pm]"))) event.preventDefault();
      if (!isWhole) return;
      event.stopPropagation();
      const clipboardData = new DataTransfer();
      clipboardData.setData("text", typed.current);
      target.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true }));
    },
  };
}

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
      pasteSplit={partsOf}
      {...useWholeText()}
      {...picker}
      // An empty value would wipe out the rest of a time of which one part is typed anew.
      value={value || undefined}
    />
  );
}
