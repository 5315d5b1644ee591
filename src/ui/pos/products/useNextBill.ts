import { useEffect, useEffectEvent } from "react";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { selectCounter } from "../engine/counterSlice.ts";
import { billKeyOf } from "../engine/tabs.ts";
import { isNameBegun } from "../keys/focus.ts";

/** Empties a search for the next bill, unless its first name has been begun there. What was left of the last one went with it. */
export function useNextBill(empty: () => void): void {
  const billKey = useAppSelector((state) => {
    const counter = selectCounter(state);
    return counter && billKeyOf(counter);
  });
  const begin = useEffectEvent(() => isNameBegun() || empty());
  // biome-ignore lint/correctness/useExhaustiveDependencies: another bill is the reason
  useEffect(() => void begin(), [billKey]);
}
