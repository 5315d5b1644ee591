import { useEffect } from "react";
import { useLocation } from "react-router";

let held: { state: unknown; href: string } | undefined;

/** To be called before the router is made: the browser tells its listeners in the order in which they came. */
export function listenAheadOfRouter(): void {
  window.addEventListener("popstate", (event) => {
    if (!held) return;
    event.stopImmediatePropagation();
    history.pushState(held.state, "", held.href);
  });
}

/** Takes back what Back or a typed address does. A screen that is still at work may go on to its next one. */
export function useHeldAddress(): void {
  const shown = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: each screen has its own address to come back to
  useEffect(() => {
    held = { state: history.state, href: location.href };
    return () => {
      held = undefined;
    };
  }, [shown]);
}
