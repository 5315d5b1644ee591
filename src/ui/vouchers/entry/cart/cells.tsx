/*
 * Draws the cells of a priced line: its number with the bin, and the figures from the price to the
 * total. The line itself is not kept here. Each cell shows what `line` holds and reports an edit
 * through `onChange` as a change of one field, so the caller has to pass the changed line back.
 * `PricingCells` builds its inputs from `FigureCell`, while `SerialCell` stands apart and asks
 * before it removes a filled line.
 */
import { IconTrash } from "@tabler/icons-react";
import type { ReactNode } from "react";
import type { TaxRow } from "#shared/records/index.ts";
import { toFixed2 } from "#shared/values/money.ts";
import { taxLabel } from "#ui/catalogue/index.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { chooseByLetter } from "#ui/core/kit/fields/chooseByLetter.ts";
import { type BillFigureProps, useBillFigure } from "#ui/core/kit/fields/useFigure.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import { AddedGst } from "../../sale/AddedGst.tsx";
import type { PricedLine } from "../../sale/bill.ts";
import { cessRefusal, lineDiscountRefusal } from "../../sale/limits.ts";
import { cessRateFor, givenDiscountOf, type LineChange } from "../../sale/lines.ts";
import { leadAcrossRows } from "../focus.ts";
import classes from "./Cart.module.css";

// The cells of a row that a bill's cart and a membership's have in common.

interface FigureCellProps extends BillFigureProps {
  label: string;
  id?: string;
  /** Why the figure will not be saved. */
  refusal?: string;
  title?: string;
  /** Stands below the figure. */
  note?: ReactNode;
}

/**
 * `title` falls back to the refusal, also when undefined is passed. That lets the discount cells
 * pass `noDiscountReason` in any case: where there is one it hides the refusal's text, else the
 * refusal shows. Without either, the hook's own `data-refused` is the tooltip.
 */
export function FigureCell({ label, refusal, title = refusal, note, ...props }: FigureCellProps) {
  // `error` is split off because the rest is spread onto the input, where it would end up as an
  // attribute. The spread comes last, so a prop from the hook wins over one of the same name set
  // before it.
  const { error, ...field } = useBillFigure(props);
  return (
    <td>
      <input
        className={`${classes.field} ${classes.figure}`}
        aria-label={translate(label)}
        aria-invalid={Boolean(refusal || error)}
        title={title ? translate(title) : field["data-refused"]}
        onKeyDown={leadAcrossRows}
        {...field}
      />
      {note}
    </td>
  );
}

const confirmClear = () =>
  confirm({ title: "Delete Line Item", message: "Are you sure to clear the line item?", confirmLabel: "OK" });

/** Whoever types the next name has meant it. The letter itself goes where the keyboard is by then. */
function answerByTyping({ key, ctrlKey, altKey, metaKey }: KeyboardEvent) {
  const { activeElement } = document;
  // Named keys such as Enter or Tab are longer than one character, and a key held with Ctrl, Alt
  // or Meta is a shortcut, so neither answers. Space already presses a focused button by itself.
  if (key.length > 1 || key === " " || ctrlKey || altKey || metaKey) return;
  // The click answers the question only if its confirming button has the focus, so this depends on
  // where the dialog puts the keyboard.
  if (activeElement instanceof HTMLElement) activeElement.click();
}

interface SerialCellProps {
  serial: number;
  isFilled: boolean;
  onRemove?(): void;
  /** Takes the keyboard from the bin to where the next item is typed. */
  goOn?(): void;
}

/** The row's number, which turns into its bin under the pointer. A row without `onRemove` stays. */
export function SerialCell({ serial, isFilled, onRemove, goOn }: SerialCellProps) {
  // The listener is in place before the question is asked and goes once it is answered. An empty
  // line is removed without a question or a wait, so no key can come in between. `goOn` runs after
  // a "no" as well, so the keyboard leaves the bin either way.
  async function remove() {
    // The controller itself serves as the listener's options: `addEventListener` reads its
    // `signal`, and `abort` then takes the listener off.
    const question = new AbortController();
    if (goOn) window.addEventListener("keydown", answerByTyping, question);
    if (!isFilled || (await confirmClear())) onRemove?.();
    question.abort();
    goOn?.();
  }
  return (
    <td className={classes.serial}>
      {serial}
      {onRemove && (
        <button
          type="button"
          tabIndex={-1}
          className={classes.bin}
          title={translate("Delete Line Item")}
          onClick={remove}
        >
          <IconTrash size={16} />
        </button>
      )}
    </td>
  );
}

export interface PricingColumns {
  /** Money by default. */
  priceNotation?: BillFigureProps["notation"];
  discountEnabled: boolean;
  cessEnabled: boolean;
  /**
   * Gives the labels, also for a code that is not in `offeredTaxes`, from which the choices come.
   */
  taxList: readonly TaxRow[];
  offeredTaxes: readonly TaxRow[];
}

interface PricingCellsProps {
  priceId?: string;
  priceNote?: ReactNode;
  line: PricedLine;
  columns: PricingColumns;
  disabled: boolean;
  /** Leaves the price open. */
  takesPrice?: boolean;
  /** Disables the discount and says why. */
  noDiscountReason?: string;
  onChange(change: LineChange): void;
}

/** From the price to the total. */
export function PricingCells(props: PricingCellsProps) {
  // On a disabled row the tax and the total stay blank, and `takesPrice` opens the price alone.
  // Both cess cells edit `cess_rate`: an amount is turned into a rate by `cessRateFor` before it
  // is reported.
  const { priceId, priceNote, line, columns, disabled, takesPrice, noDiscountReason, onChange } = props;
  // A discount is given as a rate or as an amount. The field of that type shows the value as it
  // was given, the other shows the line's computed figure and is marked as derived.
  const given = givenDiscountOf(line);
  // The line's own code joins the offered ones, as a select without an option for its value would
  // show some other tax. The Set drops it if it is offered already; else it comes last.
  const taxCodes = new Set([...columns.offeredTaxes.map(({ code }) => code), line.tax_code ?? "GST_NONE"]);
  return (
    <>
      <FigureCell
        label="Price"
        id={priceId}
        notation={columns.priceNotation ?? "money"}
        disabled={disabled && !takesPrice}
        value={line.item_price}
        note={
          <>
            <AddedGst line={line} />
            {priceNote}
          </>
        }
        onChange={(item_price) => onChange({ item_price })}
      />
      {columns.discountEnabled && (
        <>
          <FigureCell
            label="Discount Rate"
            notation="percent"
            disabled={disabled || Boolean(noDiscountReason)}
            title={noDiscountReason}
            isDerived={given.type !== "rate"}
            value={given.type === "rate" ? given.value : line.item_discount}
            refusal={lineDiscountRefusal(line)}
            onChange={(item_discount) => onChange({ item_discount })}
          />
          <FigureCell
            label="Discount Amount"
            notation="money"
            disabled={disabled || Boolean(noDiscountReason)}
            title={noDiscountReason}
            isDerived={given.type !== "amount"}
            value={given.type === "amount" ? given.value : line.item_discount_amount}
            refusal={lineDiscountRefusal(line)}
            onChange={(amount) => onChange({ item_discount_amount: amount })}
          />
        </>
      )}
      <td>
        <select
          className={classes.field}
          aria-label={translate("Tax")}
          disabled={disabled}
          value={line.tax_code ?? "GST_NONE"}
          onChange={(event) => onChange({ tax_code: event.currentTarget.value })}
          onKeyDownCapture={chooseByLetter}
        >
          {[...taxCodes].map((code) => (
            <option key={code} value={code}>
              {taxLabel(columns.taxList, code)}
            </option>
          ))}
        </select>
      </td>
      <td>{!disabled && <PriceText fixed price={line.tax_total} />}</td>
      {columns.cessEnabled && (
        <>
          <FigureCell
            label="CESS Rate"
            notation="percent"
            disabled={disabled}
            value={toFixed2(line.cess_rate)}
            refusal={cessRefusal(line)}
            onChange={(cess_rate) => onChange({ cess_rate })}
          />
          <FigureCell
            label="CESS Amount"
            notation="money"
            disabled={disabled}
            value={line.cess}
            refusal={cessRefusal(line)}
            onChange={(cess) => onChange({ cess_rate: cessRateFor(cess, line) })}
          />
        </>
      )}
      <td>{!disabled && <PriceText fixed fw={500} price={line.net_total} />}</td>
    </>
  );
}
