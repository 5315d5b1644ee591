import { useEffect, useEffectEvent } from "react";
import { useBlocker } from "react-router";
import { confirmDiscard } from "../kit/dialogs/confirm.tsx";

/**
 * Holds back a move to another screen while `shouldHold()` is true and lets `ask` decide; by default it asks whether
 * to discard. The sign-in screens are never held back: a lock or a sign-out must not be refusable.
 */
export function useNavigationGuard(shouldHold: () => boolean, ask: () => Promise<boolean> = confirmDiscard): void {
  const blocker = useBlocker(
    ({ currentLocation, nextLocation: { pathname } }) =>
      pathname !== currentLocation.pathname && !pathname.startsWith("/auth/") && shouldHold(),
  );
  const decide = useEffectEvent(async () => ((await ask()) ? blocker.proceed?.() : blocker.reset?.()));
  useEffect(() => {
    if (blocker.state === "blocked") void decide();
  }, [blocker.state]);
}
