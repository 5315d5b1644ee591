/*
 * Two buttons that pass their props on unchanged to download or print a bill. Each click renders
 * the file anew, with the original copy alone unless `copyLabels` is given.
 */
import { Group } from "@mantine/core";
import { IconDownload, IconPrinter } from "@tabler/icons-react";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { downloadInvoicePdf, type InvoiceRequest, printInvoicePdf } from "./invoiceFiles.ts";

/** Saves or prints a bill as it is previewed. */
export function PdfButtons(invoice: InvoiceRequest) {
  return (
    <Group gap="sm" ml="auto">
      <ToolButton label="Download PDF" icon={IconDownload} onClick={() => downloadInvoicePdf(invoice)} />
      <ToolButton label="Print Pdf" icon={IconPrinter} onClick={() => printInvoicePdf(invoice)} />
    </Group>
  );
}
