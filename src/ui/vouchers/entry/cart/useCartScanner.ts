import { flushSync } from "react-dom";
import { matchKey } from "#shared/identifiers.ts";
import { isFilled } from "../../sale/bill.ts";
import { cartItemFromProduct } from "../../sale/cartItems.ts";
import { addItem, withSpareLines } from "../../sale/lines.ts";
import { useScanner } from "../../sale/useScanner.ts";
import { focusField, quantityField } from "../focus.ts";
import type { BillEditor } from "../useBillEditor.ts";
import type { ItemOption } from "./ItemPicker.tsx";

/** A code wins over a name that reads the same. */
function findItem(items: readonly ItemOption[], text: string): ItemOption | undefined {
  const wanted = matchKey(text);
  const bears = (own: string | null | undefined) => matchKey(own) === wanted;
  return items.find(({ code }) => bears(code)) ?? items.find(({ name }) => bears(name));
}

/** A scan adds its product, and leaves the keyboard on that line's quantity. */
export function useCartScanner({ bill, latest, change }: BillEditor, items: readonly ItemOption[] | undefined): void {
  useScanner<ItemOption>(latest, {
    find: items && ((text) => findItem(items, text)),
    restore: (before) => change(() => before),
    add(product) {
      const item = cartItemFromProduct(product, bill.type);
      const line =
        bill.lines.find(({ product_id }) => product_id === product.id) ?? bill.lines.find((row) => !isFilled(row));
      flushSync(() => change((held, rules) => withSpareLines(addItem(held, item, rules))));
      if (line) focusField(quantityField(line.key));
    },
  });
}
