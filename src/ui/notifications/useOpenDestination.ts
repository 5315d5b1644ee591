/*
 * Returns a function that navigates to a notification's destination after checking access, and
 * shows a warning when access is refused.
 */
import { useNavigate } from "react-router";
import type { NotificationDestination } from "#shared/notifications/destinations.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { selectMayAccess } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";

/** Goes to a notification's screen, or says that this user may not. */
export function useOpenDestination() {
  const navigate = useNavigate();
  const mayOpen = useMayOpen();
  const mayAccess = useAppSelector(selectMayAccess);
  return ({ route, navigationState, right }: NotificationDestination): void => {
    // Both checks must pass: the route has to be open to this user, and the session has to hold
    // the right that the destination names.
    if (mayOpen(route) && mayAccess({ right })) void navigate(route, { state: navigationState });
    else notify.warning("You do not have access to this menu.");
  };
}
