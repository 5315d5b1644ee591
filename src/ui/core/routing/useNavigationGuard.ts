import { use, useEffect, useEffectEvent, useState } from "react";
import { useBeforeUnload, useBlocker, useMatches } from "react-router";
import { isRecord } from "#shared/values/json.ts";
import { confirmDiscard } from "../kit/dialogs/confirm.tsx";
import { askToLeave, DialogGuards, type Guards, isHeld, windowGuards } from "./unsavedWork.ts";

/**
 * Holds back a move to another screen, and the closing of the dialog around it, while `shouldHold()` is true and lets
 * `ask` decide; by default it asks whether to discard. The sign-in screens are never held back: a sign-out must not be
 * refusable. Before a reload the browser asks its own question.
 *
 * What gives up the work in any other way, such as the pencil of the next row, first awaits the function that it returns.
 */
export function useNavigationGuard(shouldHold: () => boolean, ask: () => Promise<boolean> = confirmDiscard) {
  const dialogGuards = use(DialogGuards);
  const [ownGuard] = useState<Guards>(() => new Set());
  const holdsNow = useEffectEvent(shouldHold);
  const askNow = useEffectEvent(ask);
  useEffect(() => {
    const guard = { shouldHold: () => holdsNow(), ask: () => askNow() };
    const places = [windowGuards, dialogGuards, ownGuard];
    for (const guards of places) guards.add(guard);
    return () => {
      for (const guards of places) guards.delete(guard);
    };
  }, [dialogGuards, ownGuard]);
  return () => askToLeave(ownGuard);
}

/** Asks for all guards at once, since the router heeds only one blocker. */
export function useGuardedNavigation(): void {
  const startsAfresh = useMatches().some(({ handle }) => isRecord(handle) && handle.startsAfresh);
  const blocker = useBlocker(
    ({ currentLocation, nextLocation: { pathname, search } }) =>
      (startsAfresh || pathname + search !== currentLocation.pathname + currentLocation.search) &&
      !pathname.startsWith("/auth/") &&
      isHeld(windowGuards),
  );
  useBeforeUnload((event) => {
    if (isHeld(windowGuards)) event.preventDefault();
  });
  const decide = useEffectEvent(async () =>
    (await askToLeave(windowGuards)) ? blocker.proceed?.() : blocker.reset?.(),
  );
  useEffect(() => {
    if (blocker.state === "blocked") void decide();
  }, [blocker.state]);
}
