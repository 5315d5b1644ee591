import { flushSync } from "react-dom";
import { matchKey } from "#shared/values/identifiers.ts";
import { judgeBy, toSearchable } from "#ui/core/kit/fields/matching.ts";
import { isFilled } from "../../sale/bill.ts";
import { cartItemFromProduct } from "../../sale/cartItems.ts";
import { addItem, setLineItem, withSpareLines } from "../../sale/lines.ts";
import { useScanner } from "../../sale/useScanner.ts";
import { focusField, focusFreeLine, itemField, quantityField } from "../focus.ts";
import type { BillEditor } from "../useBillEditor.ts";
import type { ItemOption } from "./ItemPicker.tsx";

/** A code wins over a name that reads the same. */
function findItem(items: readonly ItemOption[], text: string): ItemOption | undefined {
  const wanted = matchKey(text);
  const bears = (own: string | null | undefined) => matchKey(own) === wanted;
  return items.find(({ code }) => bears(code)) ?? items.find(({ name }) => bears(name));
}

/** A scan adds its product, and leaves the keyboard on that line's quantity. True while codes wait for the items. */
export function useCartScanner({ bill, change }: BillEditor, items: readonly ItemOption[] | undefined): boolean {
  return useScanner<ItemOption>(bill, {
    find: items && ((text) => findItem(items, text)),
    undo: change,
    takeKeys: () => focusFreeLine(change),
    add(product, isLate) {
      const item = cartItemFromProduct(product, bill.type);
      const { lines: before } = change((held) => held);
      // Half a name may stand where its goods are scanned. Over a line's own goods, it takes none away.
      const goods = toSearchable(product.name, product.code);
      const begun = before.find(
        (line) => line.open && !isFilled(line) && judgeBy(line.open.typed)(goods)?.verdict === "named",
      );
      const { lines } = flushSync(() =>
        change((held, rules) =>
          withSpareLines(begun ? setLineItem(held, begun.key, item, rules) : addItem(held, item, rules)),
        ),
      );
      // Another line may hold the same product.
      const line = lines.find((one) => one.product_id === product.id && !before.includes(one));
      if (line && (!isLate || document.activeElement?.id === itemField(line.key))) focusField(quantityField(line.key));
    },
  });
}
