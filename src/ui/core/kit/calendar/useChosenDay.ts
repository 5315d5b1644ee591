import { useState } from "react";
import { localDay, today } from "#shared/time/dates.ts";
import { useEvery } from "../useEvery.ts";

/** Today, for a screen that stays open overnight. It is drawn again once the day has changed. */
export function useToday(): string {
  const [, setDay] = useState(today);
  useEvery(10_000, true, () => setDay(today()));
  return today();
}

/** When a form was opened or, if it stays open overnight, when the new day was noticed: for a time that nobody chose. */
export function useOpenedAt(): number {
  const day = useToday();
  const [time, setTime] = useState(Date.now);
  if (localDay(time) !== day) setTime(Date.now());
  return time;
}

/**
 * The day that a screen shows: the usual one, also when that moves on, until the user chooses another. Choosing the
 * usual one, or none, follows it again.
 */
export function useChosenDay(usual: string): [day: string, choose: (day?: string) => void] {
  const [chosen, setChosen] = useState<string>();
  return [chosen ?? usual, (day) => setChosen(day === usual ? undefined : day)];
}
