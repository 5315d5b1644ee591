/*
 * Takes the payment that is saved along with the bill: a mark for paid in full, an amount, its
 * mode and a reference number. The amount shown is the one worked out in the totals, while each
 * entry goes back to the bill through the editor, from which the totals come anew. The ids of the
 * fields are those by which Enter and Shift+Tab find their way through the form.
 */
import { Checkbox, CloseButton, Group, NativeSelect, Stack, TextInput } from "@mantine/core";
import { type KeyboardEvent, type ReactNode, useState } from "react";
import { chooseByLetter } from "#ui/core/kit/fields/chooseByLetter.ts";
import { BillFigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { typeAhead } from "#ui/core/kit/fields/leadOn.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { selectCurrency } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { paymentModes } from "#ui/parties/index.ts";
import { type Bill, isMarkedAsPaid } from "../../sale/bill.ts";
import { setPayment } from "../../sale/header.ts";
import { focusFreeLine, MODE_FIELD, PAID_FIELD, PAYMENT_FIELD } from "../focus.ts";
import { BlockHeading, FoldedLink } from "../parts.tsx";
import type { BillEditor } from "../useBillEditor.ts";

/** The money that changes hands with this save. The children stand beside the heading. */
export function PaymentBlock({
  editor: { bill, totals, change, set },
  children,
}: {
  editor: BillEditor;
  children?: ReactNode;
}) {
  const currency = useAppSelector(selectCurrency);
  // Says only whether the reference field is unfolded. The number itself is held in the bill's
  // payment.
  const [asksReference, setAsksReference] = useState(false);
  /** Letters that name no way of payment begin the next item. */
  function chooseMode(event: KeyboardEvent<HTMLSelectElement>) {
    const text = chooseByLetter(event);
    // Digits and signs alone do not lead away from the mode. The pattern takes letters of any
    // script, so an item can be begun in Hindi as well as in English.
    if (!text || !/\p{L}/u.test(text)) return;
    // The free line needs the keyboard first, as the letters already typed are to land in its item
    // field.
    focusFreeLine(change);
    typeAhead(text);
  }
  // Only the fields that change are passed, and they are applied to the bill as the editor holds
  // it then, not to the one of this rendering.
  const pay = (payment: Partial<Bill["payment"]>) => change((held) => setPayment(held, payment));

  // Setting or removing the paid mark puts the typed amount back to 0, so no old amount stays
  // beside it. An amount of 600 with 500 open is shown with an error, and nothing in this block
  // lowers it. While points are redeemed, the amount is locked. The mode is looked up by its place
  // in the list, so the options must keep the order of paymentModes.
  return (
    <Stack gap="xs">
      <BlockHeading title="PAYMENT" beside={children}>
        <Checkbox
          id={PAID_FIELD}
          size="xs"
          label={translate("Mark as Paid")}
          checked={isMarkedAsPaid(bill)}
          onChange={(event) =>
            set({ markAsPaid: event.currentTarget.checked, payment: { ...bill.payment, amount: 0 } })
          }
        />
      </BlockHeading>
      <Group gap="xs" wrap="nowrap" align="flex-start">
        <BillFigureInput
          notation="money"
          id={PAYMENT_FIELD}
          flex={1}
          aria-label={translate("Amount")}
          leftSection={currency}
          disabled={totals.redeemedPoints > 0}
          value={totals.receivedNow}
          error={totals.receivedNow > totals.open && translate("warning- please enter the balance amount only")}
          onChange={(amount) => pay({ amount })}
        />
        <NativeSelect
          id={MODE_FIELD}
          w={110}
          aria-label={translate("Payment Mode")}
          data={translateOptions<string>(paymentModes)}
          value={bill.payment.mode}
          onKeyDownCapture={chooseMode}
          onChange={({ currentTarget }) => pay({ mode: paymentModes[currentTarget.selectedIndex]?.value ?? "cash" })}
        />
      </Group>
      {asksReference ? (
        <TextInput
          autoFocus
          aria-label={translate("Reference Number")}
          placeholder={translate("Reference Number")}
          value={bill.payment.reference_number}
          onChange={(event) => pay({ reference_number: event.currentTarget.value })}
          rightSection={<CloseButton size="sm" title={translate("Clear")} onClick={() => setAsksReference(false)} />}
        />
      ) : (
        <FoldedLink
          label="+Add Reference Number"
          text={bill.payment.reference_number}
          onClick={() => setAsksReference(true)}
        />
      )}
    </Stack>
  );
}
