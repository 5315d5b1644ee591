import { useWindowEvent } from "@mantine/hooks";
import { useState } from "react";
import { createScanReader } from "./scanner.ts";

const AHEAD_OF_OTHERS = { capture: true };

/** Hears a scanner while no text field has the keyboard. The Enter of a scan never presses what has the focus. */
export function useScanner(onScan: (code: string) => void): void {
  const [read] = useState(createScanReader);
  function listen(event: KeyboardEvent) {
    const { target, ctrlKey, altKey, metaKey } = event;
    const isTyping = target instanceof Element && target.matches("input:not([type=checkbox]), textarea");
    if (isTyping || ctrlKey || altKey || metaKey) return;
    const code = read(event);
    if (!code.trim()) return;
    event.preventDefault();
    event.stopPropagation();
    onScan(code);
  }
  useWindowEvent("keydown", listen, AHEAD_OF_OTHERS);
}
