/*
 * Draws one line of the bill as a table row and handles the keys pressed in it. Edits go out as
 * changes addressed by the line's key, and the new figures come back through `line`. The cells are
 * found in the DOM by `data-field` and the rows by `data-line`, so those attributes are what
 * moving the focus depends on. A key that the row handles goes no further; the others pass on to
 * the field and the elements around it.
 */
import { CloseButton, Group, NativeSelect, Text } from "@mantine/core";
import { type KeyboardEvent, memo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { readText } from "#shared/values/texts.ts";
import { selectActiveTaxList, selectOfferedTaxes, taxLabel } from "#ui/catalogue/index.ts";
import { onceIfQuick } from "#ui/core/kit/buttons.tsx";
import { BillFigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { chordOf } from "#ui/core/kit/page/chords.ts";
import { selectIsGstEnabled } from "#ui/core/settings/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import {
  AddedGst,
  type BillLine,
  givenDiscountOf,
  type LineChange,
  lineDiscountRefusal,
  removeLine,
} from "#ui/vouchers/index.ts";
import { editBill, editLine, keepingTexts } from "../engine/actions.ts";
import { lineDiscountsInTheWay } from "../engine/discounts.ts";
import { fieldsOf, focusCell, focusProductSearch, leaveQuantity } from "../keys/focus.ts";
import { shortTaxText } from "./shortTaxText.ts";

/** Shows the bare rate. The select holds the list of taxes only while it has the focus. */
function TaxCell({ code, onChange }: { code: string; onChange(code: string): void }) {
  const taxList = useAppSelector(selectActiveTaxList);
  const offered = useAppSelector(selectOfferedTaxes);
  const isGstEnabled = useAppSelector(selectIsGstEnabled);
  const [isActive, setActive] = useState(false);
  // The line's own code is added to the offered ones, so a tax that is no longer offered still
  // shows and stays selected. The set drops the double: offered A and B with code A give two
  // choices, with code C three.
  const codes = [...new Set([...offered.map((tax) => tax.code), code])];
  // Without the focus there is a single option with the short text, such as "18%" for "GST @ 18%";
  // with it, the full labels.
  const choices = isActive
    ? codes.map((value) => ({ value, label: taxLabel(taxList, value) }))
    : [{ value: code, label: shortTaxText(code, taxLabel(taxList, code)) }];
  // With GST switched off the cell is plain text. The hooks stand above this return because they
  // must run on every draw.
  if (!isGstEnabled) return choices[0]?.label;
  return (
    <NativeSelect
      size="xs"
      data-field="tax_code"
      aria-label={translate("Tax")}
      data={choices}
      value={code}
      onFocus={() => setActive(true)}
      onBlur={() => setActive(false)}
      onChange={(event) => onChange(event.currentTarget.value)}
    />
  );
}

/**
 * `allowPriceEdit` opens the price in every row of the bill, while a row can also open its own.
 * `hasOrderDiscount` makes the row's discount read-only.
 */
interface PosCartRowProps {
  line: BillLine;
  allowPriceEdit: boolean;
  discountEnabled: boolean;
  hasOrderDiscount: boolean;
}

/**
 * Memoised, so a row is drawn again only when its line, a flag or something it reads from the
 * store changes. That relies on unchanged lines staying the same objects.
 */
export const PosCartRow = memo(function PosCartRow(props: PosCartRowProps) {
  const { line, allowPriceEdit, discountEnabled, hasOrderDiscount } = props;
  const dispatch = useAppDispatch();
  const row = useRef<HTMLTableRowElement>(null);
  // Lives as long as the row is mounted. The screen remounts the cart on a change of tab, which
  // closes a price opened this way.
  const [editsOwnPrice, setEditsOwnPrice] = useState(false);
  const change = (field: LineChange) => dispatch(editLine(line.key, field));

  const given = givenDiscountOf(line);

  function remove() {
    // The row and not its quantity: whoever meant to clear a figure goes on typing one.
    const neighbours = [row.current?.nextElementSibling, row.current?.previousElementSibling];
    // The focus moves before the line is removed, as it would be lost along with the row. The next
    // row comes first, then the previous one. The filler row at the end has no `data-line` and is
    // passed over. After the only line there is no neighbour, and the screen's effect for an empty
    // cart leads back to the search.
    const neighbour = neighbours.find((each) => each?.matches("[data-line]"));
    if (neighbour instanceof HTMLElement) neighbour.focus();
    dispatch(editBill((bill) => removeLine(bill, line.key)));
  }

  const flipPriceEdit = keepingTexts(() => {
    // Drawn at once, because the price field has to be in the DOM before `focusCell` looks for it.
    flushSync(() => setEditsOwnPrice(!editsOwnPrice));
    // `editsOwnPrice` still holds the value from before the flip. False means the price has just
    // opened and gets the focus. True means it has just closed, so the focus goes to the quantity,
    // unless `allowPriceEdit` keeps the price a field anyway.
    focusCell(row.current, allowPriceEdit || !editsOwnPrice ? "item_price" : "quantity");
  });

  function onKeyDown(event: KeyboardEvent<HTMLTableRowElement>) {
    const { currentTarget: self, target } = event;
    const fields = fieldsOf(self);
    // Undefined when the row itself or its remove button has the focus. Several keys below depend
    // on that difference.
    const cell = fields.find((element) => element === target);
    const field = cell?.dataset.field;

    function enter() {
      // Enter in the price stops at the discount only while that can be typed and is still 0. With
      // 5% already given, it goes straight to the search.
      const awaitsDiscount = field === "item_price" && discountEnabled && !hasOrderDiscount && given.value === 0;
      if (awaitsDiscount) focusCell(self, "item_discount");
      else if (cell && field === "quantity") leaveQuantity(cell, line.quantity);
      else focusProductSearch();
    }

    // An entry that is false or undefined leaves the key alone. A held Delete therefore removes
    // one line and not the ones after it. Shift+Tab has three cases: from the quantity it leads to
    // the search, from another cell the browser steps back as usual, and from the row itself it
    // enters the quantity.
    const keys: Record<string, (() => void) | false | undefined> = {
      Delete: !event.repeat && remove,
      // Up and down stay in the same column. From the row itself `field` is undefined, so
      // `focusCell` falls back to the quantity. In the tax select, the arrows change rows rather
      // than the tax.
      ArrowDown: () => focusCell(self.nextElementSibling, field),
      ArrowUp: () => focusCell(self.previousElementSibling, field),
      Enter: !(target instanceof HTMLButtonElement) && enter,
      "Alt+E": () => dispatch(flipPriceEdit),
      // The screen has shortcuts on these two as well. A cell that has the focus comes first.
      "Alt+Shift+E": cell && (() => dispatch(flipPriceEdit)),
      // Right after the goods, a figure is theirs, whichever way it is looked for. A name leads on by itself.
      "Shift+Tab": cell ? field === "quantity" && focusProductSearch : () => focusCell(self),
    };
    const action = keys[chordOf(event)];
    if (!action) return;
    event.preventDefault();
    // Keeps handlers further up, such as the card's Tab loop, from acting on the same press.
    event.stopPropagation();
    action();
  }

  // `tabIndex` -1 lets code focus the row without making it a stop for Tab. The discount cell
  // shows the typed rate, or else the line's own `item_discount`. Under an order discount it is
  // read-only, and a digit typed there brings a warning.
  return (
    <tr ref={row} tabIndex={-1} data-line={line.key} onKeyDown={onKeyDown}>
      <td data-text>
        <Text truncate fw={500} lh={1.3}>
          {line.product_name}
        </Text>
        <Text truncate fz={11} c="dimmed" lh={1.3}>
          {line.product_code}
        </Text>
      </td>
      <td>
        <Group gap={6} wrap="nowrap">
          <BillFigureInput
            size="xs"
            flex={1}
            data-field="quantity"
            aria-label={translate("Quantity")}
            error={line.quantity <= 0}
            isDerived={!line.hasTypedQuantity}
            value={line.quantity}
            onChange={(quantity) => change({ quantity })}
          />
          <Text size="xs" c="dimmed" w={32} ta="left" truncate>
            {(line.unit || "PCS").toUpperCase()}
          </Text>
        </Group>
      </td>
      <td>
        {allowPriceEdit || editsOwnPrice ? (
          <BillFigureInput
            size="xs"
            notation="money"
            data-field="item_price"
            aria-label={translate("Price")}
            value={line.item_price}
            onChange={(item_price) => change({ item_price })}
          />
        ) : (
          <PriceText fixed price={line.item_price} />
        )}
        <AddedGst line={line} />
      </td>
      {discountEnabled && (
        <td>
          <BillFigureInput
            size="xs"
            notation="percent"
            data-field="item_discount"
            aria-label={translate("Disc %")}
            error={Boolean(lineDiscountRefusal(line))}
            value={given.type === "rate" ? given.value : line.item_discount}
            readOnly={hasOrderDiscount}
            onKeyDown={({ key }) =>
              hasOrderDiscount && /^\d$/.test(readText(key)) && notify.warning(lineDiscountsInTheWay.message)
            }
            onChange={(item_discount) => change({ item_discount })}
          />
        </td>
      )}
      <td>
        <TaxCell code={line.tax_code ?? "GST_NONE"} onChange={(tax_code) => change({ tax_code })} />
      </td>
      <td>
        <PriceText fixed price={line.net_total} fw={600} />
      </td>
      <td>
        <CloseButton
          size="sm"
          tabIndex={-1}
          aria-label={`${translate("Remove")} ${line.product_name}`}
          onClick={onceIfQuick(remove)}
        />
      </td>
    </tr>
  );
});
