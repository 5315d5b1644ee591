/*
 * Draws the lines of a bill as a table and sends changes back to the store. It keeps no copy of a
 * line: a typed quantity goes out through `editLine` and comes back in `lines`. After a deletion,
 * or when a quantity is left by key, the focus module decides where the keyboard goes next.
 */
import { Text } from "@mantine/core";
import { IconBarcode, IconTrash } from "@tabler/icons-react";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { BillFigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { chordOf } from "#ui/core/kit/page/chords.ts";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { type BillLine, removeLine } from "#ui/vouchers/index.ts";
import { editBill, editLine } from "../engine/actions.ts";
import { focusProductSearch, leaveQuantity } from "../keys/focus.ts";
import classes from "../panel/cart.module.css";

/**
 * Rows are known by `line.key`, while the number shown is the place in the list: with the second
 * of three lines gone, the third reads 2 but keeps its row and its input. A quantity of zero or
 * less is marked as an error and its row stays. The filler row is drawn even for an empty bill,
 * where it holds the hint, and its `colSpan` must follow the number of columns in the head.
 */
export function QuickBillItemStack({ lines }: { lines: BillLine[] }) {
  const dispatch = useAppDispatch();
  return (
    <div className={classes.cart}>
      <table aria-label={translate("Current Bill")}>
        <thead style={{ textTransform: "capitalize" }}>
          <tr>
            <th style={{ width: 40 }}>#</th>
            <th data-text>{translate("items")}</th>
            <th data-text style={{ width: 140 }}>
              {translate("item code")}
            </th>
            <th style={{ width: 110 }}>{translate("price")}</th>
            <th style={{ width: 100 }}>{translate("quantity")}</th>
            <th style={{ width: 120 }}>{translate("amount")}</th>
            <th style={{ width: 72 }}>{translate("actions")}</th>
          </tr>
        </thead>
        <tbody>
          {lines.map((line, index) => (
            <tr key={line.key} data-line={line.key}>
              <td>{index + 1}</td>
              <td data-text>{line.product_name}</td>
              <td data-text>
                <Text truncate>{line.product_code}</Text>
              </td>
              <td>
                <PriceText fixed price={line.item_price} />
              </td>
              <td>
                <BillFigureInput
                  size="xs"
                  data-field="quantity"
                  aria-label={translate("Quantity")}
                  error={line.quantity <= 0}
                  isDerived={!line.hasTypedQuantity}
                  value={line.quantity}
                  onChange={(quantity) => dispatch(editLine(line.key, { quantity }))}
                  onKeyDown={(event) => {
                    // Other keys go on to the input untouched, so digits and editing keys work as
                    // usual.
                    if (!["Enter", "Tab", "Shift+Tab"].includes(chordOf(event))) return;
                    // Without this, Tab would also move the focus in the browser's own order.
                    event.preventDefault();
                    leaveQuantity(event.currentTarget, line.quantity);
                  }}
                />
              </td>
              <td>
                <PriceText fixed price={line.subtotal} />
              </td>
              <td>
                <IconButton
                  label="Delete"
                  icon={IconTrash}
                  color="red"
                  tabIndex={-1}
                  deletesAtOnce
                  onClick={() => {
                    // The line is looked up by key in the bill that the change is given, so a
                    // shift in position cannot remove another one.
                    dispatch(editBill((bill) => removeLine(bill, line.key)));
                    // The clicked button goes away with its row, and the focus would go with it.
                    focusProductSearch();
                  }}
                />
              </td>
            </tr>
          ))}
          <tr data-filler>
            <td colSpan={7}>
              {lines.length === 0 && (
                <EmptyState icon={IconBarcode} message="Add items by searching item name or item code">
                  <Text c="dimmed">{translate("Or")}</Text>
                  <Text c="dimmed">{translate("Simply scan barcode to add items")}</Text>
                </EmptyState>
              )}
            </td>
          </tr>
        </tbody>
      </table>
    </div>
  );
}
