import { useWindowEvent } from "@mantine/hooks";
import { useState } from "react";
import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import type { Bill } from "./bill.ts";
import { createScanReader, isCodeInField } from "./scanner.ts";
import { useHeldCodes } from "./useHeldCodes.ts";

const AHEAD_OF_OTHERS = { capture: true };

const TEXT_FIELD = "input:not([type=checkbox], [inputmode=decimal], [inputmode=numeric], [readonly]), textarea";

interface ScanListener<Product> {
  /** Undefined while the catalogue is on its way. */
  find: ((code: string) => Product | undefined) | undefined;
  /** Puts the bill back as it was before a field took the code's keys for a figure. */
  restore(before: Bill): void;
  add(product: Product): void;
  /** Set while the open dialog is one that a scan may go through. */
  throughDialog?: boolean;
}

/** Hears a scanner while no text field has the keyboard. The Enter of a scan never presses what has the focus. */
export function useScanner<Product>(bill: Bill, { find, restore, add, throughDialog }: ScanListener<Product>): void {
  const [read] = useState(createScanReader<Bill>);
  const take = (product: Product | undefined) => (product ? add(product) : notify.warning("Product not found"));
  const hold = useHeldCodes(Boolean(find), (code) => take(find?.(code)));

  function listen(event: KeyboardEvent) {
    const { target, ctrlKey, altKey, metaKey } = event;
    if (!(target instanceof HTMLElement) || target.matches(TEXT_FIELD) || ctrlKey || altKey || metaKey) return;
    const scan = read(event, bill);
    if (!scan?.code.trim()) return;
    const product = find?.(scan.code.trim());
    const isInField = target.matches("input:not([type=checkbox]), select");
    const isBlocked = isDialogOpen() && !throughDialog;
    if (isInField && (!isCodeInField(scan, Boolean(product)) || (isBlocked && !product))) return;
    event.preventDefault();
    event.stopPropagation();
    if (isBlocked) return;
    if (isInField) {
      // A field shows what was typed into it until it is left.
      target.blur();
      restore(scan.before);
    }
    if (find) take(product);
    else hold(scan.code.trim());
  }

  useWindowEvent("keydown", listen, AHEAD_OF_OTHERS);
}
