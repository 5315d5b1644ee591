import { useDisclosure, useHotkeys } from "@mantine/hooks";
import { useLayoutEffect } from "react";
import { useMatch } from "react-router";
import { WindowCover } from "#ui/core/kit/dialogs/WindowCover.tsx";
import { setPin } from "#ui/core/session/authSlice.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { whenStored } from "#ui/core/store/persistence.ts";
import { setLocked } from "#ui/core/store/sharedSlice.ts";
import { NewPinForm } from "./NewPinForm.tsx";
import type { Pin } from "./pin.ts";
import { UnlockForm } from "./UnlockForm.tsx";

/** Lasts over a reload of the window, which must not lift the lock, but not over a restart, which does. */
const LOCKED_ENTRY = "locked";

const LONGEST_WRITE_MS = 2000;

/** Alt+L hides the program behind a PIN, over whatever is open, and the right PIN leads back to it. */
export function Lock() {
  const dispatch = useAppDispatch();
  const pin = useAppSelector((state) => state.auth.pin);
  const isLocked = useAppSelector((state) => state.sharedSlice.isLocked);
  const [isChoosing, choice] = useDisclosure();
  const isSigningIn = useMatch("/auth/*") !== null;
  useHotkeys(isSigningIn ? [] : [["alt+L", choice.open, { usePhysicalKeys: true }]], []);

  useLayoutEffect(() => {
    if (pin && sessionStorage.getItem(LOCKED_ENTRY)) dispatch(setLocked(true));
  }, [dispatch, pin]);

  async function lock(chosen: Pin) {
    dispatch(setPin(chosen));
    // A reload must find the PIN, but a full disk must not keep the screen open.
    await Promise.race([whenStored(), new Promise((resolve) => setTimeout(resolve, LONGEST_WRITE_MS))]);
    sessionStorage.setItem(LOCKED_ENTRY, "true");
    dispatch(setLocked(true));
    choice.close();
  }

  function unlock() {
    sessionStorage.removeItem(LOCKED_ENTRY);
    dispatch(setPin(null));
    dispatch(setLocked(false));
  }

  if (!isLocked && !isChoosing) return null;
  return (
    <WindowCover onEscape={choice.close}>
      {isLocked && pin ? (
        <UnlockForm pin={pin} onUnlock={unlock} />
      ) : (
        <NewPinForm onChoose={lock} onCancel={choice.close} />
      )}
    </WindowCover>
  );
}
