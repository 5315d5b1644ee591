/*
 * Takes the payment of the bill on show. Buttons and keys hand a function from the old counter to
 * the new one to useEdit, which dispatches it through editPayment; the result comes back as props.
 * The amount field is read-only: it shows the text of the running capture, or else the amount
 * received. Both the numpad and the field's own key handler write to it through useTyping, and
 * PaymentPad owns the ref that they share. Finishing a capture gives the keyboard back to the
 * product search.
 */
import { Button, Checkbox, Group, SimpleGrid, Text, TextInput } from "@mantine/core";
import { type KeyboardEvent, memo, type RefObject, useLayoutEffect, useRef, useState } from "react";
import { formatFixedAmount } from "#shared/values/money.ts";
import { typeAhead } from "#ui/core/kit/fields/leadOn.ts";
import { refusing } from "#ui/core/kit/fields/refusal.ts";
import { selectFigure } from "#ui/core/kit/fields/selectFigure.ts";
import { selectCurrency } from "#ui/core/settings/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { editPayment, yieldFigure } from "../engine/actions.ts";
import type { Counter } from "../engine/counterSlice.ts";
import type { PosView } from "../engine/PosEngine.tsx";
import {
  addNote,
  endCapture,
  isRefused,
  posPaymentModes,
  receiveExact,
  receiveNothing,
  setText,
  startCapture,
  typeAmount,
} from "../engine/payment.ts";
import { focusProductSearch } from "../keys/focus.ts";
import classes from "./PaymentPad.module.css";

const notes = [100, 200, 500, 1000];
/**
 * Backspace is spelled as KeyboardEvent.key spells it, so the numpad and a real keyboard give
 * typeAmount the same word. "00" goes there as one string.
 */
const numpadKeys = ["1", "2", "3", "4", "5", "6", "7", "8", "9", "00", "0", "Backspace"];
const smallButton = { variant: "default", size: "xs", px: 0 } as const;

type AmountField = RefObject<HTMLInputElement | null>;

/**
 * The components below call this themselves and do not get the function as a prop, which keeps the
 * props of the memoised ones down to values that seldom change.
 */
function useEdit() {
  const dispatch = useAppDispatch();
  return (change: (counter: Counter) => Counter) => dispatch(editPayment(change));
}

/** Types into the amount received, in the mode that is on show. */
function useTyping(field: AmountField) {
  const edit = useEdit();
  return (key: string) => {
    // Ends that differ mean that some of the figure is selected: "250" selected whole has 0 and 3,
    // a caret behind it has 3 and 3. Without a field both sides are undefined, and nothing counts
    // as marked. It is read at the press, because the effect in AmountCapture moves the selection
    // after edits.
    const isMarked = field.current?.selectionStart !== field.current?.selectionEnd;
    edit((counter) => typeAmount(counter, key, isMarked));
  };
}

// The buttons are memoised: a scan changes the figures, and should redraw nothing else.

const Numpad = memo(function Numpad({ field }: { field: AmountField }) {
  const type = useTyping(field);
  return (
    <fieldset aria-label={translate("Amount numpad")} className={classes.numpad}>
      {numpadKeys.map((key) => (
        <button key={key} type="button" aria-label={key} className={classes.key} onClick={() => type(key)}>
          {key === "Backspace" ? "⌫" : key}
        </button>
      ))}
    </fieldset>
  );
});

const QuickCash = memo(function QuickCash() {
  const edit = useEdit();
  return (
    <SimpleGrid cols={5} spacing={4}>
      <Button {...smallButton} onClick={() => edit((counter) => receiveExact(counter))}>
        {translate("Exact")}
      </Button>
      {notes.map((note) => (
        <Button key={note} {...smallButton} onClick={() => edit((counter) => addNote(counter, note))}>
          {note}
        </Button>
      ))}
    </SimpleGrid>
  );
});

/**
 * Takes a ready boolean, not the bill. Memo compares the props one by one, so a button is redrawn
 * when its own light changes and not with each new amount. The mode is an entry of a shared list
 * and stays the same object.
 */
interface ModeButtonProps {
  mode: (typeof posPaymentModes)[number];
  isLit: boolean;
}

/** Each is drawn by itself: with every save, the light of one goes out. */
const ModeButton = memo(function ModeButton({ mode: { code, label, shortcut }, isLit }: ModeButtonProps) {
  const edit = useEdit();
  return (
    <Button
      px={0}
      variant={isLit ? "filled" : "default"}
      aria-pressed={isLit}
      onClick={() => edit((held) => startCapture(held, code))}
    >
      {translate(label)}
      <Text span fz={11} ml={6} opacity={isLit ? 1 : 0.7}>
        {shortcut}
      </Text>
    </Button>
  );
});

/**
 * The Enter key in the field, the Enter button and the Esc button all come here, so the three end
 * a capture alike.
 */
function finish(edit: ReturnType<typeof useEdit>) {
  edit(endCapture);
  focusProductSearch();
}

const CaptureButtons = memo(function CaptureButtons() {
  const edit = useEdit();
  return (
    <>
      <Button {...smallButton} w={48} h={32} onClick={() => edit(receiveNothing)}>
        {translate("Clear")}
      </Button>
      <Button {...smallButton} w={48} h={32} onClick={() => finish(edit)}>
        {translate("Enter")}
      </Button>
      <Button {...smallButton} w={40} h={32} onClick={() => finish(edit)}>
        {translate("Esc")}
      </Button>
    </>
  );
});

function AmountCapture({ counter: { capture }, bill, totals, field }: PosView & { field: AmountField }) {
  const dispatch = useAppDispatch();
  const edit = useEdit();
  const type = useTyping(field);
  const currency = useAppSelector(selectCurrency);
  // Whether the field has lost the keyboard since the last key typed into it. The red mark waits
  // for this, so that a figure is not marked while it is half typed; the title and `refusing` get
  // the fault at once.
  const [isLeft, setLeft] = useState(false);
  const fault = isRefused(capture) ? translate("Please enter a valid no") : null;
  // A layout effect sets focus and selection before the browser paints. It goes by the capture
  // object, so it runs again when an edit puts a new one in its place. Once the search has the
  // keyboard, the blur here changes nothing.
  useLayoutEffect(() => {
    // On the touch screen, the next bill's "7up" would begin here.
    if (!capture) return field.current?.blur();
    field.current?.focus();
    // A null text means that the field still shows the amount received. That is selected whole, so
    // useTyping reports the next key as marked. With a text of "250" the caret goes to 3, and the
    // next key is not marked.
    if (capture.text === null) field.current?.select();
    else field.current?.setSelectionRange(capture.text.length, capture.text.length);
  }, [capture, field]);

  // Gets a single key from onKeyDown or a whole pasted text; either goes to typeAmount as one
  // string.
  function take(keys: string) {
    // A copied picture has no text.
    if (!keys) return;
    setLeft(false);
    type(keys);
  }

  // The order of the tests matters: Enter ends the capture wherever the focus is by now, and only
  // then is it asked whether the field has lost the keyboard. A length of 1 lets characters
  // through and leaves out names such as Tab or F2. Chords with Ctrl, Meta or Alt pass by, so
  // Ctrl+S reaches the shortcuts and Ctrl+V raises the paste event.
  function onKeyDown(event: KeyboardEvent) {
    const { key, ctrlKey, metaKey, altKey } = event;
    if (key === "Enter") finish(edit);
    // A word names goods, and has taken the keyboard to their search. The figure ahead of it may be a part of it.
    else if (document.activeElement !== field.current) typeAhead(dispatch(yieldFigure(key)));
    else if (!ctrlKey && !metaKey && !altKey && (key === "Backspace" || key.length === 1)) {
      // In a read-only field, a blank would scroll the panel.
      event.preventDefault();
      take(key);
    }
  }

  // A mode that is not in the list is shown by its bare code.
  const modeLabel = posPaymentModes.find(({ code }) => code === bill.payment.mode)?.label ?? bill.payment.mode;
  const label = `${translate("AMOUNT")} (${translate(modeLabel).toUpperCase()})`;
  return (
    <>
      <Text size="xs" fw={600} c="dimmed" mb={-2}>
        {label}
      </Text>
      <QuickCash />
      <Group gap={4} wrap="nowrap">
        {/* Read-only, so that a touch screen does not raise its own keyboard over the numpad. */}
        <TextInput
          ref={field}
          {...selectFigure}
          {...refusing(fault)}
          readOnly
          error={isLeft && Boolean(fault)}
          title={fault ?? undefined}
          flex={1}
          aria-label={label}
          leftSection={currency}
          leftSectionPointerEvents="none"
          styles={{ input: { textAlign: "right", fontWeight: 600, fontSize: 15 } }}
          value={capture?.text ?? formatFixedAmount(totals.receivedNow)}
          onBlur={() => setLeft(true)}
          onKeyDown={onKeyDown}
          onPaste={({ clipboardData }) => take(clipboardData.getData("text"))}
          // Only a scan, which puts back what its keys have changed, sets the text of a read-only field.
          onChange={({ currentTarget: { value } }) => edit((counter) => setText(counter, value))}
        />
        <CaptureButtons />
      </Group>
    </>
  );
}

/**
 * The amount field is there during a capture in any mode, and at all times for cash. The numpad is
 * there regardless.
 */
export function PaymentPad(view: PosView) {
  const edit = useEdit();
  // Stays null while the amount field is not drawn. The numpad still types then, with nothing
  // marked.
  const field = useRef<HTMLInputElement>(null);
  const { counter, bill, totals } = view;
  // Marked as paid counts even with an amount of 0. With neither the mark nor an amount above 0,
  // no mode is lit.
  const isTaken = bill.markAsPaid || bill.payment.amount > 0;
  return (
    <>
      {/* A mode that was lit before its payment is taken would look like one. */}
      <SimpleGrid cols={3} spacing={4}>
        {posPaymentModes.map((mode) => (
          <ModeButton key={mode.code} mode={mode} isLit={isTaken && mode.code === bill.payment.mode} />
        ))}
      </SimpleGrid>
      <Checkbox
        label={translate("Amount Received")}
        checked={bill.markAsPaid || (totals.payable > 0 && totals.balance <= 0)}
        onChange={({ currentTarget }) => edit(currentTarget.checked ? (held) => receiveExact(held) : receiveNothing)}
      />
      {(counter.capture || bill.payment.mode === "cash") && <AmountCapture {...view} field={field} />}
      <Numpad field={field} />
    </>
  );
}
