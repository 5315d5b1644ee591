import { to12HourTime } from "../time/clockTime.ts";

/** A bookable slot is sold as a product with a name like yoga_hall_06:00_07:30. */
const SLOT_NAME = /_\d\d:\d\d_\d\d:\d\d$/;

function placeAndHours(name: string): string[] {
  const parts = name.split("_");
  const words = parts.slice(0, -2).map((word) => word.charAt(0).toUpperCase() + word.slice(1));
  const times = parts.slice(-2).map((time) => to12HourTime(time, { padHour: false }));
  return [words.join(" "), times.join(" - ")];
}

/** A slot on a bill: its place, its hours and its code, each on a line. */
export function formatSlotItemName(name: string, code: string): string {
  if (!name) return "-";
  const lines = name.split("_").length < 3 ? [name.replaceAll("_", " ")] : placeAndHours(name);
  return [...lines, `Code : ${code || "-"}`].join("\n");
}

/** An item's name in a list, where a slot reads "Yoga Hall, 6:00 AM - 7:30 AM". */
export function listedItemName(name: string | null | undefined): string {
  return SLOT_NAME.test(name ?? "") ? placeAndHours(name ?? "").join(", ") : (name ?? "");
}
