import { useForceUpdate } from "@mantine/hooks";
import { useState } from "react";
import { today } from "#shared/time/dates.ts";
import { useEvery } from "../useEvery.ts";

/** Today, for a screen that stays open overnight. It is drawn again every minute. */
export function useToday(): string {
  useEvery(60_000, true, useForceUpdate());
  return today();
}

/**
 * The day that a screen shows: the usual one, also when that moves on, until the user chooses another. Choosing the
 * usual one, or none, follows it again.
 */
export function useChosenDay(usual: string): [day: string, choose: (day?: string) => void] {
  const [chosen, setChosen] = useState<string>();
  return [chosen ?? usual, (day) => setChosen(day === usual ? undefined : day)];
}
