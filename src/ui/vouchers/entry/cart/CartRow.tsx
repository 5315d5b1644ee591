import { type KeyboardEvent, memo } from "react";
import { flushSync } from "react-dom";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { formatHsn, MOST_HSN_DIGITS } from "#shared/gst/hsn.ts";
import type { CartItem } from "#shared/gst/voucherLine.ts";
import { digitsOnly } from "#ui/core/kit/fields/inputFilters.ts";
import { refusing } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { translate } from "#ui/i18n/index.ts";
import { type BillLine, isFilled } from "../../sale/bill.ts";
import { addEmptyLine, changeLine, clearLine, type LineChange, removeLine, setLineItem } from "../../sale/lines.ts";
import { focusField, itemField, quantityField } from "../focus.ts";
import type { ChangeBill } from "../useBillEditor.ts";
import classes from "./Cart.module.css";
import { FigureCell, PricingCells, type PricingColumns, SerialCell } from "./cells.tsx";
import { type ItemOption, ItemPicker } from "./ItemPicker.tsx";

/** What all rows share. It stays the same object while a line is edited. */
export interface CartSettings extends PricingColumns {
  type: VoucherType;
  hsnEnabled: boolean;
  hasPayments: boolean;
  items: readonly ItemOption[] | undefined;
  change: ChangeBill;
}

interface CartRowProps {
  line: BillLine;
  serial: number;
  /** The key of the row below. */
  nextKey: number | undefined;
  settings: CartSettings;
}

export const CartRow = memo(function CartRow({ line, serial, nextKey, settings }: CartRowProps) {
  const { change } = settings;
  const { key } = line;
  const disabled = !isFilled(line);
  const isHsnTooLong = String(line.hsn ?? "").length > MOST_HSN_DIGITS;
  const edit = (field: LineChange) => change((bill, rules) => changeLine(bill, key, field, rules));

  function setItem(item: CartItem | null) {
    if (!item && settings.hasPayments)
      return void notify.warning("Cannot clear product — payment already received for this sale.");
    if (!item) return change((bill) => clearLine(bill, key));
    // There is always an empty row to go on with.
    flushSync(() =>
      change((bill, rules) => setLineItem(nextKey === undefined ? addEmptyLine(bill) : bill, key, item, rules)),
    );
    focusField(quantityField(key));
  }

  function goToNextRow({ key: pressed, target }: KeyboardEvent) {
    if (pressed !== "Enter" || !(target instanceof HTMLInputElement) || target.id === itemField(key)) return;
    if (nextKey === undefined) flushSync(() => change(addEmptyLine));
    focusField(itemField(nextKey ?? key + 1));
  }

  return (
    <tr onKeyDown={goToNextRow}>
      <SerialCell serial={serial} isFilled={!disabled} onRemove={() => change((bill) => removeLine(bill, key))} />
      <td className={classes.text}>
        <ItemPicker type={settings.type} line={line} items={settings.items} onChange={setItem} />
      </td>
      <td>
        <select
          className={classes.field}
          aria-label={translate("Type")}
          disabled={disabled}
          value={line.type ?? "goods"}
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
            value={typeof line.hsn === "number" ? formatHsn(line.hsn) : (line.hsn ?? "")}
            aria-invalid={isHsnTooLong}
            {...refusing(isHsnTooLong ? translate("This is too long") : null)}
            onChange={(event) => edit({ hsn: digitsOnly(event.currentTarget.value) })}
          />
        </td>
      )}
      <FigureCell
        label="Qty"
        id={quantityField(key)}
        notation="quantity"
        disabled={disabled}
        value={disabled ? 0 : line.quantity}
        onChange={(quantity) => edit({ quantity })}
      />
      <td className={classes.text}>{!disabled && line.unit}</td>
      <PricingCells line={line} columns={settings} disabled={disabled} onChange={edit} />
    </tr>
  );
});
