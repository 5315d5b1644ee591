import { Center } from "@mantine/core";
import { useWindowEvent } from "@mantine/hooks";
import { type KeyboardEvent as ReactKeyboardEvent, type ReactNode, useLayoutEffect, useRef } from "react";
import { useHeldAddress } from "../../routing/heldAddress.ts";
import { useFocusRestored, useStackPlace } from "./Dialog.tsx";

/**
 * Hides the whole window. The screen and the dialogs beneath stay as they are, out of reach, and so does what opens there
 * meanwhile.
 */
export function WindowCover({ onEscape, children }: { onEscape?(): void; children: ReactNode }) {
  const cover = useRef<HTMLDialogElement>(null);
  useStackPlace(true);
  useFocusRestored();
  useHeldAddress();
  // The browser lets no key or click out of its own modal dialog, nor the focus, which screens also move by themselves.
  useLayoutEffect(() => cover.current?.showModal(), []);

  function keepKeys(event: KeyboardEvent | ReactKeyboardEvent) {
    event.stopPropagation();
    const { key, ctrlKey, metaKey } = event;
    // The browser's own keys, such as F5 or Ctrl+W, would throw away what is open beneath.
    if (key === "Escape" || ctrlKey || metaKey || /^F\d/.test(key)) event.preventDefault();
    if (key === "Escape") onEscape?.();
  }

  // Where an alert was just closed, nothing has the focus. The cover would not hear the Escape that closes it.
  useWindowEvent("keydown", (event) => event.target === document.body && keepKeys(event), { capture: true });

  return (
    <Center
      component="dialog"
      ref={cover}
      tabIndex={-1}
      onKeyDown={keepKeys}
      w="100%"
      h="100%"
      maw="none"
      mah="none"
      p={0}
      bd={0}
      bg="linear-gradient(160deg, var(--mantine-color-brand-0), var(--mantine-color-brand-2))"
    >
      {children}
    </Center>
  );
}
