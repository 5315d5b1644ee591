/*
 * Shows the side menu of the settings, leaving out the staffing entries unless the user has the
 * subscription right and is online.
 */
import { SideMenu } from "#ui/core/kit/page/SideMenu.tsx";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { selectMayAccess } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { settingsEntries } from "./settingsEntries.ts";

export function SettingsMenu() {
  const isOnline = useOnlineStatus();
  // The selector yields a checking function, which is called here with the right.
  const offersStaffing = useAppSelector(selectMayAccess)({ right: "subscription" }) && isOnline;
  return (
    <SideMenu label="Settings" entries={settingsEntries.filter(({ forStaffing }) => offersStaffing || !forStaffing)} />
  );
}
