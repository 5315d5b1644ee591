import { useEffect, useEffectEvent, useRef } from "react";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { forgetMissed, isMissed, keepMissed } from "../engine/actions.ts";
import { selectCounter } from "../engine/counterSlice.ts";
import { billKeyOf } from "../engine/tabs.ts";
import { isNameBegun } from "../keys/focus.ts";

/**
 * Hands what is typed into a search for goods, but names none, to the bill. `empty` is called for the next one, unless its
 * first name has been begun there.
 */
export function useMissed(empty: () => void) {
  const dispatch = useAppDispatch();
  /** It may stay on show after the goods that it was meant for have been entered. */
  const last = useRef("");

  const billKey = useAppSelector((state) => {
    const counter = selectCounter(state);
    return counter && billKeyOf(counter);
  });
  const begin = useEffectEvent(() => {
    last.current = "";
    if (!isNameBegun()) empty();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another bill is the reason
  useEffect(() => begin(), [billKey]);

  function miss(text: string) {
    last.current = text.trim();
    dispatch(keepMissed(last.current));
  }

  return {
    miss,
    leave: (text: string) => text.trim() === last.current || miss(text),
    /** Whether a text is only still on show. */
    isSettled: (text: string) => !isNameBegun() && text.trim() === last.current && !dispatch(isMissed(last.current)),
    /** For a text that stays on show after it has found its goods. */
    settle(text: string) {
      last.current = text.trim();
      dispatch(forgetMissed(last.current));
    },
    forget(text: string) {
      dispatch(forgetMissed(text.trim()));
      last.current = "";
    },
  };
}
