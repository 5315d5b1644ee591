import type { ProductGraph } from "#shared/records/index.ts";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import type { ProductStart } from "./ProductDialog.tsx";

/** Resolves with the saved product, or with nothing on Cancel. The form is loaded on first use. */
export async function openProductDialog(start: ProductStart = {}): Promise<ProductGraph | undefined> {
  const { default: ProductDialog } = await import("./ProductDialog.tsx");
  return openDialog<ProductGraph>((close) => <ProductDialog {...start} onClose={close} />);
}
