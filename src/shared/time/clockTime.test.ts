/*
 * Each row runs one text through all three readers of a clock time, so that they agree on what is
 * no time.
 */
import { expect, test } from "vitest";
import { formatHoursAndMinutes, parseClockMinutes, to12HourTime, to24HourTime } from "./clockTime.ts";

test.each([
  ["00:30:00", 30, "12:30 AM", "00:30"],
  ["12:05 am", 5, "12:05 AM", "00:05"],
  ["12:00PM", 720, "12:00 PM", "12:00"],
  ["1:05 PM", 785, "01:05 PM", "13:05"],
  ["24:00", 1440, "12:00 AM", "00:00"],
  ["13:00 PM", null, "", ""],
  ["24:01", null, "", ""],
  ["9:60", null, "", ""],
  ["--", null, "", ""],
])("the time %s on both clocks", (text, minutes, onTwelve, onTwentyFour) => {
  expect([parseClockMinutes(text), to12HourTime(text), to24HourTime(text)]).toEqual([minutes, onTwelve, onTwentyFour]);
});

test("minutes run on into the next day as a time, but not as a length", () => {
  // 1505 minutes are 25 hours and 5: a time takes the hour modulo 24, which gives 1.
  expect(to12HourTime(1505, { padHour: false })).toBe("1:05 AM");
  expect(formatHoursAndMinutes(1505.9)).toBe("25h 5m");
});
