import { useEffect, useEffectEvent } from "react";
import { useBeforeUnload, useBlocker } from "react-router";
import { confirmDiscard } from "../kit/dialogs/confirm.tsx";

/**
 * Holds back a move to another screen while `shouldHold()` is true and lets `ask` decide; by default it asks whether
 * to discard. The sign-in screens are never held back: a sign-out must not be refusable.
 * Before a reload the browser asks its own question.
 */
export function useNavigationGuard(shouldHold: () => boolean, ask: () => Promise<boolean> = confirmDiscard): void {
  const blocker = useBlocker(
    ({ currentLocation, nextLocation: { pathname } }) =>
      pathname !== currentLocation.pathname && !pathname.startsWith("/auth/") && shouldHold(),
  );
  useBeforeUnload((event) => {
    if (shouldHold()) event.preventDefault();
  });
  const decide = useEffectEvent(async () => ((await ask()) ? blocker.proceed?.() : blocker.reset?.()));
  useEffect(() => {
    if (blocker.state === "blocked") void decide();
  }, [blocker.state]);
}
