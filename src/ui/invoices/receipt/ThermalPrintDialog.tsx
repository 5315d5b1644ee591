/*
 * Shows a receipt preview beside a choice of printer and paper width, and prints on a click, Enter
 * or Ctrl+P. The printers are loaded once after mounting; until then the list is empty and the
 * button disabled. The paper width held here shapes both the preview and the print, so the two
 * agree. Button and keys go through the same `print` function, whose failures appear in the dialog
 * or, once it is closed, in a toast.
 */
import { Alert, Badge, Box, Button, Group, Input, NativeSelect, Stack } from "@mantine/core";
import { useWindowEvent } from "@mantine/hooks";
import { useEffect, useRef, useState } from "react";
import { flavor } from "#ui/core/branding/edition.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { chordOf } from "#ui/core/kit/page/chords.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import type { PaperWidth } from "./columns.ts";
import { loadPrinters, type Printers, printReceipt, rememberPrinter } from "./printing.tsx";
import { type ReceiptVoucher, receiptLines } from "./receiptLines.ts";
import { ThermalReceipt } from "./ThermalReceipt.tsx";

const papers = [
  { value: "58mm", label: "2 inch (58mm)" },
  { value: "80mm", label: "3 inch (80mm)" },
] as const;

interface ThermalPrintDialogProps {
  voucher: ReceiptVoucher;
  /** For a screen that prints bill after bill, and keeps the width from one to the next. */
  initialPaper?: PaperWidth;
  /**
   * Called when the user picks a width, not for the initial one.
   */
  onPaperChange?(paper: PaperWidth): void;
  onClose(): void;
}

/** Shows a voucher's receipt and prints it. It stays open after a print, for another copy. */
export function ThermalPrintDialog({
  voucher,
  initialPaper = "58mm",
  onPaperChange,
  onClose,
}: ThermalPrintDialogProps) {
  const dispatch = useAppDispatch();
  const settings = useSettings();
  // `initialPaper` is read on the first render only; a later change of the prop does not move the
  // selection.
  const [paper, setPaper] = useState(initialPaper);
  // Undefined means still loading, which the prompt tells apart from a loaded but empty list.
  const [printers, setPrinters] = useState<Printers>();
  const [error, setError] = useState("");
  // Once this dialog is closed a failed print is told in a toast, since the cashier has moved on meanwhile.
  const content = useRef<HTMLDivElement>(null);
  // React sets the ref to null on unmount, so reading it when the failure arrives tells whether
  // the dialog is still there.
  const { busy, run } = useBusy((message) => (content.current ? setError(message) : notify.error(message)));
  // `void` keeps the promise from being returned, since React expects an effect to return nothing
  // or a cleanup function.
  useEffect(() => void loadPrinters().then(setPrinters), []);

  function print() {
    setError("");
    void run(() => dispatch(printReceipt(voucher, paper, printers?.selected)));
  }

  // Enter on a focused button already clicks it. Handling it here too would print twice on the
  // print button, and print on "Skip".
  useWindowEvent("keydown", (event) => {
    const isOnButton = event.target instanceof HTMLButtonElement;
    if (chordOf(event) !== "Ctrl+P" && (event.key !== "Enter" || isOnButton)) return;
    // Without this Ctrl+P would also open the browser's own print dialog.
    event.preventDefault();
    // A key held down keeps sending events. The repeats are swallowed but start no further print.
    if (!event.repeat) print();
  });

  function choosePrinter(selected: string) {
    rememberPrinter(selected);
    // Keeps the state undefined if the list has not loaded, rather than building one without
    // choices.
    setPrinters(printers && { ...printers, selected });
    setError("");
  }

  function choosePaper(value: string) {
    // The select hands over a plain string; the comparison narrows it to a paper width, with 58mm
    // for anything but "80mm".
    const chosen = value === "80mm" ? value : "58mm";
    setPaper(chosen);
    onPaperChange?.(chosen);
  }

  // The prompt becomes a disabled first option with an empty value, so it shows for as long as no
  // printer is selected.
  const choices = printers?.choices.map(({ name, label }) => ({ value: name, label })) ?? [];
  const listedPrompt = choices.length > 0 ? translate("Select POS printer") : translate("No printers found");
  const prompt = printers ? listedPrompt : translate("Loading printers...");
  const title = (
    <>
      {translate("Thermal Print")} <Badge color="gray">Ctrl+P</Badge>
    </>
  );
  return (
    <Dialog title={title} size={440} yOffset="3dvh" onClose={onClose}>
      <Stack ref={content} gap="sm" tabIndex={-1} data-autofocus style={{ outline: "none" }}>
        {error && (
          <Alert color="red" p="sm">
            {translate(error)}
          </Alert>
        )}
        <Group gap="sm" wrap="nowrap">
          <NativeSelect
            label={translate("Select Printer")}
            w={220}
            data={[{ value: "", label: prompt, disabled: true }, ...choices]}
            value={printers?.selected ?? ""}
            onChange={(event) => choosePrinter(event.currentTarget.value)}
          />
          <NativeSelect
            label={translate("Paper Width")}
            w={180}
            data={translateOptions(papers)}
            value={paper}
            onChange={(event) => choosePaper(event.currentTarget.value)}
          />
        </Group>
        <div>
          <Input.Label labelElement="div">{translate("Preview")}</Input.Label>
          <Box bg="gray.1" py="sm" bdrs="sm" mah="54dvh" style={{ overflow: "auto" }}>
            <ThermalReceipt
              lines={receiptLines(voucher, { settings, paper, flavor })}
              rootId="thermal-preview-visual-root"
            />
          </Box>
        </div>
        <Group gap="sm" justify="flex-end">
          <Button variant="default" onClick={onClose}>
            {translate("Skip")}
          </Button>
          <Button loading={busy} disabled={choices.length === 0} onClick={print}>
            {translate("[Enter]Print")}
          </Button>
        </Group>
      </Stack>
    </Dialog>
  );
}

/**
 * Passes no initial width, so each dialog opened this way starts at 58mm.
 */
export const openThermalPrintDialog = (voucher: ReceiptVoucher) =>
  openDialog((close) => <ThermalPrintDialog voucher={voucher} onClose={() => close()} />);
