import { Image, Paper, PinInput, Stack } from "@mantine/core";
import type { KeyboardEvent, ReactNode } from "react";
import { edition } from "#ui/core/branding/edition.ts";
import { PIN_LENGTH } from "./pin.ts";

interface PinFormProps {
  heading: ReactNode;
  value: string;
  onChange(pin: string): void;
  onSubmit(): void;
  /** The buttons under the boxes. */
  children: ReactNode;
}

/** What both PIN forms show: the logo, a heading and the four boxes. */
export function PinForm({ heading, value, onChange, onSubmit, children }: PinFormProps) {
  function submitOnEnter(event: KeyboardEvent) {
    if (event.key !== "Enter") return;
    // Once unlocked, the form beneath has the focus back, and the rest of this key press would save it half-filled.
    event.preventDefault();
    onSubmit();
  }

  return (
    <Paper shadow="xl" radius={18} p={36} w={380}>
      <Stack align="center" gap="lg" ta="center">
        <Image src={edition.logo} alt={edition.title} w={72} />
        {heading}
        <PinInput
          autoFocus
          mask
          size="lg"
          type="number"
          placeholder=""
          ariaLabel="PIN"
          oneTimeCode={false}
          length={PIN_LENGTH}
          value={value}
          onChange={onChange}
          onKeyDown={submitOnEnter}
        />
        {children}
      </Stack>
    </Paper>
  );
}
