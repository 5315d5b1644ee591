export interface PrinterChoice {
  name: string;
  label: string;
}

/** Each printer once. Those whose name says that they print receipts come first. */
export function printerChoices(printers: readonly { name: string; displayName?: string }[]): PrinterChoice[] {
  const choices = printers
    .filter(({ name }, index) => name && printers.findIndex((other) => other.name === name) === index)
    .map(({ name, displayName }) => ({ name, label: displayName || name }));
  const isForReceipts = ({ name }: PrinterChoice) => name.toUpperCase().includes("POS");
  return choices.toSorted((a, b) => Number(isForReceipts(b)) - Number(isForReceipts(a)));
}
