/*
 * Full-page way to choose a PIN and lock the program with it. The entry is hashed, stored in the
 * session state and followed by the lock flag; Cancel goes one step back in the history.
 */
import { Button, Group, Title } from "@mantine/core";
import { useState } from "react";
import { useNavigate } from "react-router";
import { setPin } from "#ui/core/session/authSlice.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { setLocked } from "#ui/core/store/sharedSlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { PinForm } from "./PinForm.tsx";
import { hashPin, PIN_LENGTH } from "./pin.ts";

export default function SetPinScreen() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const [entry, setEntry] = useState("");
  const isComplete = entry.length === PIN_LENGTH;

  async function lock() {
    // The Set button is hidden until the PIN is complete, but Enter reaches this at any length.
    if (!isComplete) return;
    // The PIN is stored before the lock is set, so there is never a lock without a PIN to open it.
    dispatch(setPin(await hashPin(entry)));
    // The guard takes it from here.
    dispatch(setLocked(true));
  }

  return (
    <PinForm
      heading={
        <Title order={1} fz="xl">
          {translate("Please Enter 4-digit PIN")}
        </Title>
      }
      value={entry}
      onChange={setEntry}
      onSubmit={lock}
    >
      <Group grow w="100%">
        <Button variant="default" size="md" onClick={() => navigate(-1)}>
          {translate("Cancel")}
        </Button>
        {isComplete && (
          <Button size="md" onClick={lock}>
            {translate("Set")}
          </Button>
        )}
      </Group>
    </PinForm>
  );
}
