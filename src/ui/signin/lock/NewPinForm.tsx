/*
 * Lets the user choose a PIN and hands it to the parent as a salt and hash, so the digits
 * themselves never leave the form. The parent decides what to do with it and when to close.
 */
import { Button, Group, Title } from "@mantine/core";
import { useState } from "react";
import { translate } from "#ui/i18n/index.ts";
import { PinForm } from "./PinForm.tsx";
import { hashPin, PIN_LENGTH, type Pin } from "./pin.ts";

export function NewPinForm({ onChoose, onCancel }: { onChoose(pin: Pin): void; onCancel(): void }) {
  const [entry, setEntry] = useState("");
  const isComplete = entry.length === PIN_LENGTH;
  // Enter also calls this with fewer than four digits, and then nothing happens.
  const submit = async () => isComplete && onChoose(await hashPin(entry));

  return (
    <PinForm
      heading={
        <Title order={1} fz="xl">
          {translate("Please Enter 4-digit PIN")}
        </Title>
      }
      value={entry}
      onChange={setEntry}
      onSubmit={submit}
    >
      <Group grow w="100%">
        <Button variant="default" size="md" onClick={onCancel}>
          {translate("Cancel")}
        </Button>
        {isComplete && (
          <Button size="md" onClick={submit}>
            {translate("Set")}
          </Button>
        )}
      </Group>
    </PinForm>
  );
}
