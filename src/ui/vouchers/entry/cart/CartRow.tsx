import { IconTrash } from "@tabler/icons-react";
import { type KeyboardEvent, memo } from "react";
import { flushSync } from "react-dom";
import type { CartItem } from "#shared/gst/voucherLine.ts";
import { formatHsn } from "#shared/hsn.ts";
import type { TaxRow } from "#shared/records/index.ts";
import type { VoucherType } from "#shared/voucherTypes.ts";
import { taxLabel } from "#ui/catalogue/index.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { digitsOnly } from "#ui/core/kit/fields/inputFilters.ts";
import { type Notation, useDecimalText } from "#ui/core/kit/fields/useDecimalText.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { translate } from "#ui/i18n/index.ts";
import { type BillLine, isFilled } from "../../sale/bill.ts";
import { cessRefusal, lineDiscountRefusal } from "../../sale/limits.ts";
import {
  addEmptyLine,
  changeLine,
  clearLine,
  givenDiscountOf,
  type LineChange,
  removeLine,
  setLineItem,
} from "../../sale/lines.ts";
import { focusField, itemField, quantityField } from "../focus.ts";
import type { ChangeBill } from "../useBillEditor.ts";
import classes from "./Cart.module.css";
import { type Goods, ItemPicker } from "./ItemPicker.tsx";

const HSN_LENGTH = 9;

/** What all rows share. It stays the same object while a line is edited. */
export interface CartSettings {
  type: VoucherType;
  discountEnabled: boolean;
  hsnEnabled: boolean;
  cessEnabled: boolean;
  hasPayments: boolean;
  goods: readonly Goods[] | undefined;
  taxList: readonly TaxRow[];
  offeredTaxes: readonly TaxRow[];
  change: ChangeBill;
}

interface FigureCellProps {
  label: string;
  id?: string;
  notation: Notation;
  value: number;
  disabled: boolean;
  /** Why the figure will not be saved. */
  refusal?: string;
  onChange(value: number): void;
}

function FigureCell({ label, notation, value, refusal, onChange, ...input }: FigureCellProps) {
  return (
    <td>
      <input
        className={`${classes.field} ${classes.figure}`}
        aria-label={translate(label)}
        aria-invalid={Boolean(refusal)}
        title={refusal && translate(refusal)}
        {...input}
        {...useDecimalText(value, onChange, notation)}
      />
    </td>
  );
}

const confirmClear = () =>
  confirm({ title: "Delete Line Item", message: "Are you sure to clear the line item?", confirmLabel: "OK" });

interface CartRowProps {
  line: BillLine;
  serial: number;
  /** The key of the row below. */
  nextKey: number | undefined;
  settings: CartSettings;
}

export const CartRow = memo(function CartRow({ line, serial, nextKey, settings }: CartRowProps) {
  const { change } = settings;
  const { key, taxable_value } = line;
  const disabled = !isFilled(line);
  const given = givenDiscountOf(line);
  const edit = (field: LineChange) => change((bill, rules) => changeLine(bill, key, field, rules));
  const taxCodes = new Set([...settings.offeredTaxes.map(({ code }) => code), line.tax_code ?? "GST_NONE"]);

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

  async function remove() {
    if (disabled || (await confirmClear())) change((bill) => removeLine(bill, key));
  }

  function goToNextRow({ key: pressed, target }: KeyboardEvent) {
    if (pressed !== "Enter" || !(target instanceof HTMLInputElement) || target.id === itemField(key)) return;
    if (nextKey === undefined) flushSync(() => change(addEmptyLine));
    focusField(itemField(nextKey ?? key + 1));
  }

  return (
    <tr onKeyDown={goToNextRow}>
      <td className={classes.serial}>
        {serial}
        <button type="button" className={classes.bin} title={translate("Delete Line Item")} onClick={remove}>
          <IconTrash size={16} />
        </button>
      </td>
      <td className={classes.text}>
        <ItemPicker type={settings.type} line={line} goods={settings.goods} onChange={setItem} />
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
            onChange={(event) => edit({ hsn: digitsOnly(event.currentTarget.value, HSN_LENGTH) })}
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
      <FigureCell
        label="Price"
        notation="money"
        disabled={disabled}
        value={line.item_price}
        onChange={(item_price) => edit({ item_price })}
      />
      {settings.discountEnabled && (
        <>
          <FigureCell
            label="Discount Rate"
            notation="percent"
            disabled={disabled}
            value={given.type === "rate" ? given.value : line.item_discount}
            refusal={lineDiscountRefusal(line)}
            onChange={(item_discount) => edit({ item_discount })}
          />
          <FigureCell
            label="Discount Amount"
            notation="money"
            disabled={disabled}
            value={given.type === "amount" ? given.value : line.item_discount_amount}
            refusal={lineDiscountRefusal(line)}
            onChange={(amount) => edit({ item_discount_amount: amount })}
          />
        </>
      )}
      <td>
        <select
          className={classes.field}
          aria-label={translate("Tax")}
          disabled={disabled}
          value={line.tax_code ?? "GST_NONE"}
          onChange={(event) => edit({ tax_code: event.currentTarget.value })}
        >
          {[...taxCodes].map((code) => (
            <option key={code} value={code}>
              {taxLabel(settings.taxList, code)}
            </option>
          ))}
        </select>
      </td>
      <td>{!disabled && <PriceText fixed price={line.tax_total} />}</td>
      {settings.cessEnabled && (
        <>
          <FigureCell
            label="CESS Rate"
            notation="percent"
            disabled={disabled}
            value={line.cess_rate}
            refusal={cessRefusal(line)}
            onChange={(cess_rate) => edit({ cess_rate })}
          />
          <FigureCell
            label="CESS Amount"
            notation="money"
            disabled={disabled}
            value={line.cess}
            refusal={cessRefusal(line)}
            onChange={(cess) => edit({ cess_rate: taxable_value > 0 ? (cess / taxable_value) * 100 : 0 })}
          />
        </>
      )}
      <td>{!disabled && <PriceText fixed fw={500} price={line.net_total} />}</td>
    </tr>
  );
});
