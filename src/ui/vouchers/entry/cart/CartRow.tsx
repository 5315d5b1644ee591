/*
 * Draws one line of the bill as a table row and turns what the user does in its cells into changes
 * of that line, which is found by its key. Where the line has an `open` version, the figures come
 * from that, while the item picker gets the line itself. Choosing an item moves the focus on to
 * the quantity, and clearing one moves it to a free line. The row is memoized, so an edit of
 * another line leaves it alone as long as its own props stay the same objects.
 */
import { memo } from "react";
import { flushSync } from "react-dom";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { formatHsn, MOST_HSN_DIGITS } from "#shared/gst/hsn.ts";
import type { CartItem } from "#shared/gst/voucherLine.ts";
import type { Amount } from "#shared/values/money.ts";
import { digitsOnly, readField } from "#ui/core/kit/fields/inputFilters.ts";
import { refusing } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { translate } from "#ui/i18n/index.ts";
import { type BillLine, isFilled } from "../../sale/bill.ts";
import { typedCartItem } from "../../sale/cartItems.ts";
import {
  changeLine,
  clearLine,
  type LineChange,
  openLine,
  removeLine,
  setLineItem,
  withSpareLines,
} from "../../sale/lines.ts";
import { focusField, focusFreeLine, leadAcrossRows, priceField, quantityField } from "../focus.ts";
import type { ChangeBill } from "../useBillEditor.ts";
import classes from "./Cart.module.css";
import { FigureCell, PricingCells, type PricingColumns, SerialCell } from "./cells.tsx";
import { type ItemOption, ItemPicker } from "./ItemPicker.tsx";
import { namesSize } from "./typedItem.ts";

/** What all rows share. It stays the same object while a line is edited. */
export interface CartSettings extends PricingColumns {
  type: VoucherType;
  hsnEnabled: boolean;
  hasPayments: boolean;
  /**
   * Undefined as long as there are no options to compare with. A typed quantity then leaves the
   * name as it is.
   */
  items: readonly ItemOption[] | undefined;
  change: ChangeBill;
}

interface CartRowProps {
  line: BillLine;
  /**
   * Counted from 1 by position, so it shifts when a line above is removed. Changes go by the
   * line's key, which does not.
   */
  serial: number;
  settings: CartSettings;
}

export const CartRow = memo(function CartRow({ line, serial, settings }: CartRowProps) {
  const { change } = settings;
  const { key } = line;
  // An open line is shown by its `open` version, and `disabled` is judged by that version too.
  const shown = line.open ?? line;
  const disabled = !isFilled(shown);
  const isOpen = line.open !== undefined;
  // A number is measured by its plain digits, so 998313 counts as 6. A missing HSN counts as 0.
  const isHsnTooLong = String(shown.hsn ?? "").length > MOST_HSN_DIGITS;
  const edit = (field: LineChange) => change((bill, rules) => changeLine(bill, key, field, rules));

  function setItem(item: CartItem | null) {
    // Null means that the item was cleared. With payments received the bill stays as it is and
    // only a warning appears, but the focus step below runs either way.
    if (!item) {
      if (settings.hasPayments) notify.warning("Cannot clear product — payment already received for this sale.");
      else change((bill) => clearLine(bill, key));
      // The cross has the keyboard. An erased item, though, goes when its field is left for another.
      if (document.activeElement !== document.body) focusFreeLine(change);
      return;
    }
    // The quantity field of an empty line is disabled and cannot take the focus, so the filled
    // line must be drawn before the next statement. Spare lines are topped up in the same change.
    flushSync(() => change((bill, rules) => withSpareLines(setLineItem(bill, key, item, rules))));
    focusField(quantityField(key));
  }

  /** A quantity tells that the figure of the name was none, but the size of new goods. */
  function setQuantity(quantity: Amount) {
    // An empty or zero quantity, or missing options, gives no name, and then only the quantity is
    // changed.
    const name = quantity && settings.items && namesSize(line.open?.typed, settings.items);
    // Both steps make one change of the bill. The item is set first, so that the typed quantity
    // lands on top of whatever the item brings along.
    change((bill, rules) => {
      const named = name ? setLineItem(bill, key, typedCartItem(name), rules) : bill;
      return changeLine(named, key, { quantity }, rules);
    });
  }

  // Type and HSN stay disabled until the shown line is filled, but quantity and price can already
  // be typed while it is open. An unfilled line that is not open shows 0 as its quantity. A line
  // without a type is shown as goods.
  return (
    <tr>
      <SerialCell
        serial={serial}
        isFilled={isFilled(line)}
        onRemove={() => change((bill) => removeLine(bill, key))}
        goOn={() => focusFreeLine(change)}
      />
      <td className={classes.text}>
        <ItemPicker
          type={settings.type}
          line={line}
          items={settings.items}
          onChange={setItem}
          onLeave={(typed) => change((bill) => openLine(bill, key, typed))}
        />
      </td>
      <td>
        <select
          className={classes.field}
          aria-label={translate("Type")}
          disabled={disabled}
          value={shown.type ?? "goods"}
          onChange={(event) => edit({ type: event.currentTarget.value === "service" ? "service" : "goods" })}
        >
          <option value="goods">{translate("Goods")}</option>
          <option value="service">{translate("Service")}</option>
        </select>
      </td>
      {settings.hsnEnabled && (
        <td>
          <input
            className={classes.field}
            aria-label={translate("HSN")}
            inputMode="numeric"
            disabled={disabled}
            value={typeof shown.hsn === "number" ? formatHsn(shown.hsn) : (shown.hsn ?? "")}
            aria-invalid={isHsnTooLong}
            {...refusing(isHsnTooLong ? translate("This is too long") : null)}
            onKeyDown={leadAcrossRows}
            onChange={(event) => edit({ hsn: readField(event.currentTarget, digitsOnly) })}
          />
        </td>
      )}
      <FigureCell
        label="Qty"
        id={quantityField(key)}
        notation="quantity"
        disabled={disabled && !isOpen}
        isDerived={!shown.hasTypedQuantity}
        value={disabled && !isOpen ? 0 : shown.quantity}
        onChange={setQuantity}
      />
      <td className={classes.text}>{!disabled && shown.unit}</td>
      <PricingCells
        priceId={priceField(key)}
        line={shown}
        columns={settings}
        disabled={disabled}
        takesPrice={isOpen}
        onChange={edit}
      />
    </tr>
  );
});
