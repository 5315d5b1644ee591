/*
 * Runs the checks of the session above the routes and draws what they call for. `SessionKeeper`
 * reads the store and picks one of three outcomes: the cover while a business is being switched,
 * nothing without a business, or the lock, joined on the dashboard by its checks. Those checks may
 * open a dialog that leads back to the sign-in.
 */
import { Button, Loader, Stack, Text } from "@mantine/core";
import { useEffect, useState } from "react";
import { useMatch, useNavigate } from "react-router";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { selectIsInBusiness } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { Lock } from "../lock/Lock.tsx";
import { paths } from "../paths.ts";
import { checkSignIn, checkToken, hasUsableConfig, refreshFromServer } from "./checks.ts";
import { selectEntry } from "./entrySlice.ts";

function InvalidSettingsDialog({ onClose }: { onClose(): void }) {
  const navigate = useNavigate();
  function proceed() {
    onClose();
    void navigate(paths.signIn);
  }
  return (
    <Dialog title="Error" size={380} onClose={onClose}>
      <Stack align="flex-end">
        <Text w="100%">{translate("Invalid Settings, Please Login again.")}</Text>
        <Button onClick={proceed}>{translate("Proceed to login")}</Button>
      </Stack>
    </Dialog>
  );
}

/** On each visit of the dashboard, and when the connection comes or goes there. */
function DashboardChecks() {
  const dispatch = useAppDispatch();
  const isOnline = useOnlineStatus();
  const [isInvalid, setIsInvalid] = useState(false);

  useEffect(() => {
    // The cleanup clears this flag when the dashboard is left or the connection changes. An answer
    // that comes later then neither opens the dialog nor starts a refresh on outdated grounds.
    let isCurrent = true;
    void dispatch(checkToken());
    void dispatch(hasUsableConfig(isOnline)).then((isUsable) => {
      if (!isCurrent) return;
      setIsInvalid(!isUsable);
      // The refresh waits for a usable configuration and needs the server, so it is skipped
      // offline.
      if (isUsable && isOnline) void dispatch(refreshFromServer());
    });
    return () => {
      isCurrent = false;
    };
  }, [dispatch, isOnline]);

  return isInvalid && <InvalidSettingsDialog onClose={() => setIsInvalid(false)} />;
}

/** A dialog, so that neither a click nor a shortcut reaches the business that is being left. */
function SwitchingCover() {
  // The empty `onClose` keeps the user from dismissing the cover; it goes when `isSwitching` turns
  // false.
  return (
    <Dialog size={260} withCloseButton={false} overlayProps={{ blur: 6, backgroundOpacity: 0.25 }} onClose={() => {}}>
      <Stack role="status" align="center" py="lg">
        <Loader />
        <Text fw={600}>{translate("Switching Business...")}</Text>
      </Stack>
    </Dialog>
  );
}

/** Stands above all routes and keeps the sign-in, the rights and the settings true. */
export function SessionKeeper() {
  const dispatch = useAppDispatch();
  const isInBusiness = useAppSelector(selectIsInBusiness);
  const { isSwitching } = useAppSelector(selectEntry);
  const isOnDashboard = useMatch("/dashboard/*") !== null;
  // State keeps the value of the first render. A business entered later therefore does not set off
  // `checkSignIn`, which concerns only a sign-in that was already there at the start.
  const [startedInBusiness] = useState(isInBusiness);

  useEffect(() => {
    if (startedInBusiness) void dispatch(checkSignIn());
  }, [dispatch, startedInBusiness]);

  // The cover replaces the dashboard checks, which unmounts them. Once it goes, they mount afresh
  // and run again for whichever business is then open.
  if (isSwitching) return <SwitchingCover />;
  if (!isInBusiness) return null;
  return (
    <>
      <Lock />
      {isOnDashboard && <DashboardChecks />}
    </>
  );
}
