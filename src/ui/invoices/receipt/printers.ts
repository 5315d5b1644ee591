export interface PrinterChoice {
  name: string;
  label: string;
}

/** Each printer once; only the receipt printers when some can be told by their name. */
export function printerChoices(printers: readonly { name: string; displayName?: string }[]): PrinterChoice[] {
  const choices = printers
    .filter(({ name }, index) => name && printers.findIndex((other) => other.name === name) === index)
    .map(({ name, displayName }) => ({ name, label: displayName || name }));
  const receiptPrinters = choices.filter(({ name }) => name.toUpperCase().includes("POS"));
  return receiptPrinters.length > 0 ? receiptPrinters : choices;
}
