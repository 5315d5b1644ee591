/*
 * Shows the bill in a dialog where quantities and discounts can be changed, line by line or for
 * the whole order. It keeps no copy of the bill: rows and fields dispatch edits, and the new
 * figures come back through the bill and totals props. Rows offer a discount field while
 * bill.discountEnabled is on, which the Item button sets. An empty bill shows a message in place
 * of the rows and hides the discount controls. The one thing remembered here is whether the last
 * decrease took a line away, which guards against double clicks.
 */
import { Badge, Button, Divider, Group, SimpleGrid, Stack, Text } from "@mantine/core";
import { IconBasket } from "@tabler/icons-react";
import { type MouseEvent, useRef } from "react";
import { formatQuantity, sumMoney } from "#shared/values/money.ts";
import { isSecondClick } from "#ui/core/kit/clicks.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { type BillLine, givenDiscountOf, setFields } from "#ui/vouchers/index.ts";
import { askOrderDiscount, editBill, editLine } from "../engine/actions.ts";
import { nextDiscount } from "../engine/discounts.ts";
import type { PosView } from "../engine/PosEngine.tsx";
import { DiscountField, OrderDiscountAdvice } from "../panel/DiscountField.tsx";
import { Stepper } from "./Stepper.tsx";
import { takeOneOff } from "./takeOneOff.ts";

interface ReviewRowProps {
  line: BillLine;
  discountEnabled: boolean;
  /**
   * Passes the click itself up, because the dialog needs it to recognise the second click of a
   * double click.
   */
  onDecrease(event: MouseEvent): void;
}

function ReviewRow({ line, discountEnabled, onDecrease }: ReviewRowProps) {
  const dispatch = useAppDispatch();
  // One discount in two forms: item_discount is the percentage and item_discount_amount the money
  // it takes off.
  const { key, item_discount, item_discount_amount } = line;
  // One that follows the price lists has been given none by hand.
  const discount = line.followsPriceList && item_discount === 0 ? nextDiscount() : givenDiscountOf(line);
  const name = line.product_name ?? "";
  return (
    <Stack role="group" aria-label={name} gap={4}>
      <Group gap="sm" wrap="nowrap">
        <Text fw={600} flex={1}>
          {name}
        </Text>
        {discountEnabled && (
          <DiscountField
            label="Item discount"
            kindLabel="Item discount type"
            discount={discount}
            base={line.subtotal}
            onChange={({ type: kind, value }) => {
              // Switching between percent and amount keeps the discount and only writes it the other way.
              const restated = kind === "amount" ? item_discount_amount : item_discount;
              // The typed value counts only while the kind stays the same. Say a line holds 10
              // percent, which is 20 in money: switching the field to amount writes the line's own
              // 20, not the 10 that stood in the box.
              const given = kind === discount.type ? value : restated;
              dispatch(editLine(key, kind === "amount" ? { item_discount_amount: given } : { item_discount: given }));
            }}
          />
        )}
        <Stepper
          name={name}
          quantity={line.quantity}
          onDecrease={onDecrease}
          onIncrease={() => dispatch(editLine(key, { quantity: line.quantity + 1 }))}
        />
      </Group>
      <SimpleGrid cols={4} ta="right">
        <Detail label="Item Price">
          <PriceText fixed price={line.subtotal} />
        </Detail>
        <Detail label="Discount">{`${item_discount.toFixed(2)}%`}</Detail>
        <Detail label="Discount Amount">
          <PriceText fixed price={-item_discount_amount} />
        </Detail>
        <Detail label="Total">
          <PriceText fixed price={line.net_total} />
        </Detail>
      </SimpleGrid>
      <Divider mt={4} />
    </Stack>
  );
}

/**
 * The Order button is lit while the bill has an order discount, even one of zero, and the Item
 * button while discountEnabled is on. Pressing Order only asks for the discount; its value field
 * appears once the bill holds one.
 */
function DiscountModes({ bill, totals }: Pick<PosView, "bill" | "totals">) {
  const dispatch = useAppDispatch();

  function discountItems() {
    // An order discount that takes money off must be removed first, so the bill is left as it is.
    // One that comes to zero is dropped in the same edit that turns item discounts on, so this
    // step never leaves both set.
    if (totals.orderDiscount > 0) notify.warning("To apply an item discount, please remove the order discount first.");
    else dispatch(editBill((held) => ({ ...held, orderDiscount: null, discountEnabled: true })));
  }

  // Look and pressed state both come from the bill, so a refused switch leaves the buttons
  // unchanged.
  const mode = (isOn: boolean) => ({ variant: isOn ? "filled" : "default", "aria-pressed": isOn });
  return (
    <Group gap="sm">
      <Text>{translate("discountHeading")}</Text>
      <Button.Group mr="auto">
        <Button {...mode(bill.orderDiscount !== null)} onClick={() => dispatch(askOrderDiscount(true))}>
          {translate("Order")}
        </Button>
        <Button {...mode(bill.discountEnabled)} onClick={discountItems}>
          {translate("Item")}
        </Button>
      </Button.Group>
      {bill.orderDiscount && (
        <DiscountField
          label="Order discount value"
          kindLabel="Order discount type"
          discount={bill.orderDiscount}
          base={totals.linesTotal}
          onChange={(orderDiscount) => dispatch(editBill((held) => setFields(held, { orderDiscount })))}
        />
      )}
      {totals.orderDiscount > 0 && <PriceText fixed price={-totals.orderDiscount} c="green.9" />}
      <OrderDiscountAdvice totals={totals} />
    </Group>
  );
}

export function ReviewBillDialog({ bill, totals, onClose }: Pick<PosView, "bill" | "totals"> & { onClose(): void }) {
  const dispatch = useAppDispatch();
  // A ref, since nothing drawn depends on it and the next click must read the value the last one
  // left.
  const hasRemoved = useRef(false);

  function decrease({ key, quantity }: BillLine, event: MouseEvent) {
    // The next line moves up to a removed one's place, where it would take the second click of a double click.
    if (isSecondClick(event) && hasRemoved.current) return;
    // The quantity is the one before this click, so 1 or less means that takeOneOff removes the
    // line. With 1 unit, the second click of a double click is dropped. With 2 units the first
    // click stores false, so the second is let through and removes the line.
    hasRemoved.current = quantity <= 1;
    dispatch(takeOneOff(key));
  }

  // Line discounts and the order discount together: 15 on the lines and 5 on the order show as 20
  // saved. At zero the note is left out.
  const savings = sumMoney([totals.sums.discount_amount, totals.orderDiscount]);
  const title = (
    <>
      {translate("Review bill")} <Badge>{`${formatQuantity(totals.sums.total_quantity)} ${translate("items")}`}</Badge>
    </>
  );
  return (
    <Dialog
      title={title}
      size={580}
      closeButtonProps={{ "aria-label": translate("Close selected items") }}
      onClose={onClose}
    >
      <Stack gap="sm">
        <Stack gap="sm" mah="52dvh" style={{ overflowY: "auto" }}>
          {bill.lines.length === 0 && <EmptyState icon={IconBasket} message="No items added yet" />}
          {bill.lines.map((line) => (
            <ReviewRow
              key={line.key}
              line={line}
              discountEnabled={bill.discountEnabled}
              onDecrease={(event) => decrease(line, event)}
            />
          ))}
        </Stack>
        {bill.lines.length > 0 && <DiscountModes bill={bill} totals={totals} />}
        <Group gap="xs">
          <Text fw={600}>{translate("Bill total")}</Text>
          {savings > 0 && (
            <Text c="green.9">
              ({translate("You saved")} <PriceText fixed price={savings} />)
            </Text>
          )}
          <PriceText fixed price={totals.payable} fz="xl" fw={600} ml="auto" />
        </Group>
      </Stack>
    </Dialog>
  );
}
