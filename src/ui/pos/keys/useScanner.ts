import { useWindowEvent } from "@mantine/hooks";
import { useState } from "react";
import type { Bill } from "#ui/vouchers/index.ts";
import { createScanReader } from "./scanner.ts";

const AHEAD_OF_OTHERS = { capture: true };

/** In a number field, anything shorter may be a quantity or an amount from quick fingers. */
const SHORTEST_CODE_IN_FIELD = 6;

const TEXT_FIELD = "input:not([type=checkbox], [inputmode=decimal], [readonly]), textarea";

/**
 * Hears a scanner while no text field has the keyboard. The Enter of a scan never presses what has the focus.
 * A number field takes the code's digits for a figure, so a scan there comes with the bill as it was before them.
 */
export function useScanner(bill: Bill, onScan: (code: string, before: Bill | null) => void): void {
  const [read] = useState(createScanReader<Bill>);
  function listen(event: KeyboardEvent) {
    const { target, ctrlKey, altKey, metaKey } = event;
    if (!(target instanceof Element) || target.matches(TEXT_FIELD) || ctrlKey || altKey || metaKey) return;
    const scan = read(event, bill);
    const isInField = target.matches("input:not([type=checkbox]), select");
    if (!scan || scan.code.trim().length < (isInField ? SHORTEST_CODE_IN_FIELD : 1)) return;
    event.preventDefault();
    event.stopPropagation();
    onScan(scan.code, isInField ? scan.before : null);
  }
  useWindowEvent("keydown", listen, AHEAD_OF_OTHERS);
}
