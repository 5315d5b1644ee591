/*
 * Asks for the PIN kept in the session state and opens the program once it matches. While a PIN is
 * stored, the effect keeps the program marked as locked. `unlock` hashes the entry and, on a
 * match, clears first the PIN and then the lock; without a PIN the screen redirects to "/". A
 * wrong entry only raises the alert and stays in the boxes.
 */
import { Alert, Button, Text, Title } from "@mantine/core";
import { useEffect, useState } from "react";
import { Navigate } from "react-router";
import { setPin } from "#ui/core/session/authSlice.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { setLocked } from "#ui/core/store/sharedSlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { PinForm } from "./PinForm.tsx";
import { hashPin } from "./pin.ts";

export default function LockScreen() {
  const dispatch = useAppDispatch();
  const pin = useAppSelector((state) => state.auth.pin);
  const [entry, setEntry] = useState("");
  const [isWrong, setIsWrong] = useState(false);

  // A restart lifts the lock, but reloading the window must not.
  useEffect(() => {
    if (pin) dispatch(setLocked(true));
  }, [dispatch, pin]);

  async function unlock() {
    // The stored salt must go in: without it `hashPin` draws a new one, and even the right PIN
    // would give another hash.
    if ((await hashPin(entry, pin?.salt)).hash !== pin?.hash) return setIsWrong(true);
    dispatch(setPin(null));
    dispatch(setLocked(false));
  }

  if (!pin) return <Navigate to="/" replace />;
  const heading = (
    <div>
      <Title order={1}>{translate("Locked")}</Title>
      <Text c="dimmed" mt={4}>
        {translate("To unlock, Please enter correct PIN")}
      </Text>
    </div>
  );
  return (
    <PinForm heading={heading} value={entry} onChange={setEntry} onSubmit={unlock}>
      {isWrong && (
        <Alert
          color="red"
          w="100%"
          py="sm"
          ta="left"
          withCloseButton
          closeButtonLabel={translate("Close")}
          onClose={() => setIsWrong(false)}
        >
          {translate("Please enter correct PIN.")}
        </Alert>
      )}
      <Button size="md" fullWidth onClick={unlock}>
        {translate("Unlock")}
      </Button>
    </PinForm>
  );
}
