import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import type { BarcodeItem } from "./BarcodePrintDialog.tsx";

/** The encoder is large, so the dialog loads on first use. */
export async function openBarcodeDialog(product: BarcodeItem): Promise<void> {
  const { BarcodePrintDialog } = await import("./BarcodePrintDialog.tsx");
  void openDialog((close) => <BarcodePrintDialog product={product} onClose={close} />);
}
