import { useCallback, useLayoutEffect, useRef, useState } from "react";
import type { BillRules } from "./bill.ts";
import { useBillRules } from "./store.ts";

type Edit<State> = (state: State, rules: BillRules) => State;

/**
 * The state of a form whose figures follow the business's rules. A change begins with the newest state and rules, even if
 * it comes from a question or an answer that has outlasted several drawings, and answers what it has made. `applyRules`
 * must stay the same function.
 */
export function useRuledState<State>(start: (rules: BillRules) => State, applyRules: Edit<State>) {
  const rules = useBillRules();
  const [state, setState] = useState(() => start(rules));
  const newest = useRef({ state, rules });
  const change = useCallback((edit: Edit<State>) => {
    const { current } = newest;
    current.state = edit(current.state, current.rules);
    setState(current.state);
    return current.state;
  }, []);

  useLayoutEffect(() => {
    newest.current.rules = rules;
    change(applyRules);
  }, [rules, applyRules, change]);
  return { state, rules, change };
}
