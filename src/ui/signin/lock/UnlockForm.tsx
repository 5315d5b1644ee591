/*
 * Checks an entered PIN against the one passed in and reports a match through `onUnlock`; clearing
 * the PIN and the lock is left to the parent. A wrong entry shows the alert and empties the boxes
 * for another try.
 */
import { Alert, Button, Text, Title } from "@mantine/core";
import { useState } from "react";
import { translate } from "#ui/i18n/index.ts";
import { PinForm } from "./PinForm.tsx";
import { hashPin, type Pin } from "./pin.ts";

export function UnlockForm({ pin, onUnlock }: { pin: Pin; onUnlock(): void }) {
  const [entry, setEntry] = useState("");
  const [isWrong, setIsWrong] = useState(false);
  const [wrongTries, setWrongTries] = useState(0);

  async function submit() {
    // Hashes are compared because the PIN itself is not kept; the same salt makes equal PINs give
    // equal hashes.
    if ((await hashPin(entry, pin.salt)).hash === pin.hash) onUnlock();
    else {
      setIsWrong(true);
      setEntry("");
      // The count serves as the form's key and limits nothing: any change of it makes React build
      // the boxes anew.
      setWrongTries(wrongTries + 1);
    }
  }

  const heading = (
    <div>
      <Title order={1}>{translate("Locked")}</Title>
      <Text c="dimmed" mt={4}>
        {translate("To unlock, Please enter correct PIN")}
      </Text>
    </div>
  );
  return (
    // Drawn afresh for each try, so that the keyboard is in the first box again.
    <PinForm key={wrongTries} heading={heading} value={entry} onChange={setEntry} onSubmit={submit}>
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
      <Button size="md" fullWidth onClick={submit}>
        {translate("Unlock")}
      </Button>
    </PinForm>
  );
}
