/*
 * Shows the label of one product and turns it into an A4 PDF to download or print. The label is
 * ordinary page content: a picture is taken of the element as rendered, and the sheet repeats that
 * picture. Whatever changes the look of the element therefore changes the paper too. Both buttons
 * take the same path through `withSheet` and differ only in what they do with the finished file.
 */
import { Alert, Group, Paper, Stack, Text } from "@mantine/core";
import { IconDownload, IconPrinter } from "@tabler/icons-react";
import { useRef } from "react";
import { isValidBarcode } from "#shared/labels/barcode.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { downloadFile } from "#ui/core/kit/download.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { elementCanvas, PICTURE_SCALE } from "#ui/core/kit/images/elementPicture.ts";
import { printPdf } from "#ui/core/kit/pdf/printPdf.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { translate } from "#ui/i18n/index.ts";
import { BarcodeBars, MODULE_PIXELS } from "./preview/BarcodeBars.tsx";
import { type PricedItem, useRetailPrice } from "./useRetailPrice.ts";

export interface BarcodeItem extends PricedItem {
  name: string;
  code: string | null;
}

/** One product's label, repeated over an A4 sheet. */
export function BarcodePrintDialog({ product, onClose }: { product: BarcodeItem; onClose(): void }) {
  const { business_name } = useSettings();
  const retailPriceOf = useRetailPrice();
  const label = useRef<HTMLDivElement>(null);
  const code = product.code ?? "";
  // Checked against CODE128 because that is the format the bars below are drawn in; the two have
  // to change together. A missing code is checked as an empty text.
  const disabled = !isValidBarcode(code, "CODE128");

  async function withSheet(deliver: (file: Blob) => unknown) {
    // The ref is empty while the label isn't mounted, and then nothing is delivered.
    if (!label.current) return;
    // The PDF code is loaded on first use, alongside the picture, so opening the dialog doesn't
    // wait for it.
    const [picture, { writeRepeatedLabelPdf }] = await Promise.all([
      elementCanvas(label.current),
      import("./outputs/a4Sheet.ts"),
    ]);
    // Both factors belong to the drawing of the bars and the taking of the picture, so the sheet
    // learns how large a module is in the picture itself. A fixed number here would go wrong when
    // either changes. Awaiting `deliver` makes a failed download or print reject this call as
    // well.
    await deliver(writeRepeatedLabelPdf(picture, MODULE_PIXELS * PICTURE_SCALE));
  }

  // The ref sits on the inner stack, not on the scrolling paper around it, so the frame and its
  // scrolling stay out of the picture. Its width follows its content, with a minimum of 300.
  return (
    <Dialog title="BarCode" size={480} onClose={onClose}>
      <Stack gap="sm">
        <Alert p="xs">
          <div>• {translate("Print a barcode for quick billing and attach it to your items")}</div>
          <div>• {translate("Only A4 printing is supported")}</div>
        </Alert>
        <Paper withBorder p="xs" style={{ overflowX: "auto" }}>
          <Stack ref={label} gap={0} align="center" w="max-content" miw={300} mx="auto" px={20} c="black" ta="center">
            <Text fw={700} maw={300}>
              {business_name}
            </Text>
            <BarcodeBars code={code} format="CODE128" />
            <Text>{code}</Text>
            <Text maw={300}>{product.name}</Text>
            <Text fw={600}>
              {translate("MRP")} <PriceText price={retailPriceOf(product)} />
            </Text>
          </Stack>
        </Paper>
        <Group justify="flex-end" gap="sm">
          <ToolButton
            label="Download BarCode"
            icon={IconDownload}
            disabled={disabled}
            onClick={() => withSheet((file) => downloadFile(file, `barcode_${Date.now()}.pdf`))}
          />
          <ToolButton
            primary
            label="Print BarCode"
            icon={IconPrinter}
            disabled={disabled}
            onClick={() => withSheet(printPdf)}
          />
        </Group>
      </Stack>
    </Dialog>
  );
}
