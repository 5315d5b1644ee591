/*
 * Puts the keyboard counter together: tabs, bill header, product search, cart, totals and
 * shortcuts, with the receipt preview on top. `PosEngine` supplies the counter and the active
 * bill, and this screen adds the goods, the previewed voucher and the paper width. Goods picked in
 * the search and goods scanned both go through `ringUp`, which adds them and moves to their row.
 * Saving leads to the preview, and whatever starts the next bill has to put that away first, so
 * that the focus is free to move.
 */
import { Badge, Button, Flex, Paper, Stack } from "@mantine/core";
import { type KeyboardEvent, useCallback, useEffect, useMemo, useState } from "react";
import { flushSync } from "react-dom";
import { useNavigate } from "react-router";
import type { ProductGraph, VoucherGraph } from "#shared/records/index.ts";
import { onceEvenIfSlow } from "#ui/core/kit/buttons.tsx";
import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";
import { refusing } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { ErrorListAlert } from "#ui/core/kit/states.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import type { PaperWidth } from "#ui/invoices/index.ts";
import { ThermalPrintDialog } from "#ui/invoices/index.ts";
import { listPath, useScanner } from "#ui/vouchers/index.ts";
import { dismissError, isBillStarted, missCode, namedRow, pickProduct, undoKeys } from "../engine/actions.ts";
import { PosEngine, type PosView } from "../engine/PosEngine.tsx";
import { saveAndPrint, saveInvoice } from "../engine/save.ts";
import { activeIndex, activeTab } from "../engine/tabs.ts";
import { focusProductSearch, returnToSearch } from "../keys/focus.ts";
import { usePosHotkeys } from "../keys/usePosHotkeys.ts";
import { billFacts } from "../panel/billFacts.ts";
import { PosTotalPanel } from "../panel/PosTotalPanel.tsx";
import { ProductSearch } from "../products/ProductSearch.tsx";
import { useGoods } from "../products/useGoods.ts";
import classes from "./keyboard.module.css";
import { PosBillHeader } from "./PosBillHeader.tsx";
import { PosBillTabs } from "./PosBillTabs.tsx";
import { PosKeyboardCart } from "./PosKeyboardCart.tsx";
import { PosShortcutGrid } from "./PosShortcutGrid.tsx";
import { useFullScreen } from "./useFullScreen.ts";

/** While a receipt is on show, these keys are for that. */
const receiptKeys = ["Ctrl+P", "Ctrl+S", "Ctrl+Enter", "Escape"];

/**
 * Lets Tab go round within the card instead of leaving it for the title bar or the browser. Rows
 * stop the Shift+Tab presses they handle themselves, so those do not arrive here.
 */
function keepTabInside(event: KeyboardEvent<HTMLElement>) {
  if (event.key !== "Tab") return;
  // Gathered anew on each press, since rows, fields and disabled buttons come and go.
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>("*")].filter(
    (element) => element.tabIndex >= 0 && !element.matches(":disabled") && element.checkVisibility(),
  );
  // With stops a, b, c, Shift+Tab on a sees c, b, a: a is now the last, and the focus goes to c.
  // One check serves both directions.
  if (event.shiftKey) stops.reverse();
  // Anywhere but at the end, the browser takes the step itself.
  if (event.target !== stops.at(-1)) return;
  event.preventDefault();
  stops[0]?.focus();
}

interface BillActionsProps {
  saving: boolean;
  paper: PaperWidth;
  onSave(): unknown;
}

/**
 * "Create Bill" and "Save & New" both run `onSave`, while "Print" saves and prints on the given
 * paper. These buttons are drawn in the page's title bar, outside the card in which Tab goes
 * round.
 */
function BillActions({ saving, paper, onSave }: BillActionsProps) {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  return (
    <>
      <Button loading={saving} onClick={onceEvenIfSlow(onSave)}>
        {translate("Create Bill")} (Ctrl+S)
      </Button>
      <Button variant="default" disabled={saving} onClick={onceEvenIfSlow(() => dispatch(saveAndPrint(paper)))}>
        {translate("Print")}
      </Button>
      <Button variant="default" disabled={saving} onClick={onceEvenIfSlow(onSave)}>
        {translate("Save & New (Ctrl+Enter)")}
      </Button>
      <Button variant="default" disabled={saving} onClick={() => navigate(listPath("sales_invoice"))}>
        {translate("Back")}
      </Button>
    </>
  );
}

function PosKeyboardShell(view: PosView) {
  const { counter, bill } = view;
  const { activeTabId } = counter;
  const saving = counter.saving !== null;
  const dispatch = useAppDispatch();
  const goods = useGoods();
  const [previewed, setPreviewed] = useState<VoucherGraph | null>(null);
  // Kept here and not in the dialog, so that a width chosen for one receipt holds for the next,
  // and for the Print button.
  const [paper, setPaper] = useState<PaperWidth>("58mm");

  const saveAndPreview = useCallback(async () => {
    // A save that yields no voucher shows no preview.
    const voucher = await dispatch(saveInvoice());
    // Whatever begins the next bill puts the last receipt away, also if it came ahead of the receipt.
    if (!voucher || dispatch(isBillStarted())) return;
    // As the preview closes, it gives the focus back to the field that has it now.
    focusProductSearch();
    setPreviewed(voucher);
  }, [dispatch]);

  // Drawn at once, so that the dialog is gone before a caller moves the focus.
  const putReceiptAway = () => flushSync(() => setPreviewed(null));

  /** Whatever begins the next bill puts the last receipt away. Ctrl+W closes that alone. */
  function uncover(chord: string): boolean {
    // With a receipt on show and no further dialog, F2 puts it away and gives true. Ctrl+W puts it
    // away too but gives false. Ctrl+P belongs to the receipt, so it stays and the answer is
    // false. Without a receipt the answer is false as well.
    const isForNext = previewed !== null && !isDialogOpen(1) && !receiptKeys.includes(chord);
    if (isForNext) putReceiptAway();
    return isForNext && chord !== "Ctrl+W";
  }

  function closePreview() {
    setPreviewed(null);
    notify.info("Scan or search product (F3) to start a new bill.");
  }

  const ringUp = useCallback(
    (product: ProductGraph, isLate = false) => {
      // The line must be drawn before `namedRow` looks for its row, or goods that are new to the
      // bill would have none yet.
      flushSync(() => dispatch(pickProduct(product)));
      const row = dispatch(namedRow());
      // Goods that arrive late are only scrolled into view, as the focus may be in use elsewhere
      // by now. Otherwise the row itself gets the focus, so Tab leads on to its quantity.
      if (isLate) row?.scrollIntoView({ block: "nearest" });
      else row?.focus();
    },
    [dispatch],
  );

  // Connects the scanner to the active bill. `find` is undefined until the goods have loaded.
  // While `awaitsGoods` holds and loading has not failed, the card below refuses input with a
  // message to wait.
  const awaitsGoods = useScanner(bill, {
    find: goods.data?.find,
    throughDialog: previewed !== null,
    undo: (change) => dispatch(undoKeys(change)),
    // With a receipt on show the focus is left where it is.
    leaveField: () => previewed || focusProductSearch(),
    // The receipt has to go first, since a closing dialog gives the focus back and could take it
    // from the search.
    takeKeys() {
      putReceiptAway();
      focusProductSearch();
    },
    add(product, isLate) {
      // The next customer's first scan puts the last receipt away.
      setPreviewed(null);
      ringUp(product, isLate);
    },
    miss(code) {
      dispatch(missCode(code));
      // The row of the last goods has the keyboard, and would take the figure that is typed for the missing ones.
      if (document.activeElement?.matches("[data-line]")) focusProductSearch();
    },
  });
  usePosHotkeys(counter, saveAndPreview, uncover);
  useFullScreen();

  const hasLines = bill.lines.length > 0;
  useEffect(() => {
    // Runs as the screen opens and whenever the cart changes between filled and empty, not for
    // every line. `returnToSearch` leaves an open dialog alone.
    if (!hasLines) returnToSearch();
  }, [hasLines]);

  // Memoised, so that a scan does not draw the title bar again.
  const actions = useMemo(
    () => <BillActions saving={saving} paper={paper} onSave={saveAndPreview} />,
    [saving, paper, saveAndPreview],
  );
  // The first of three tabs reads "1/3". As a string it compares by value, so the badge below is
  // made anew only when the text changes.
  const place = `${activeIndex(counter) + 1}/${counter.tabs.length}`;
  const position = useMemo(() => <Badge color="gray">{`${translate("openBill")}: ${place}`}</Badge>, [place]);
  // The cart's key changes with the tab and when the cart fills or empties, which mounts its rows
  // afresh. The totals are keyed by tab alone. Neither carries state of its own from one bill to
  // another.
  return (
    <Page title="POS Sales" beside={position} actions={actions}>
      {counter.error && <ErrorListAlert error={counter.error} onClose={() => dispatch(dismissError())} />}
      <Paper
        withBorder
        className={classes.card}
        onKeyDown={keepTabInside}
        {...refusing(awaitsGoods && !goods.error ? translate("Please wait…") : null)}
      >
        <PosBillTabs counter={counter} />
        <Flex flex={1} mih={0} p="sm" gap="md">
          <Stack
            role="tabpanel"
            id={`bill-panel-${activeTabId}`}
            aria-labelledby={`bill-tab-${activeTabId}`}
            flex={1}
            miw={0}
            gap="xs"
          >
            <PosBillHeader {...billFacts(bill)} customer={bill.party} partyPickerOpen={counter.partyPickerOpen} />
            <ProductSearch goods={goods} placeholder="Scan barcode or search product (F3)" onPick={ringUp} />
            <PosKeyboardCart
              key={`${activeTabId} ${hasLines}`}
              {...view}
              allowPriceEdit={activeTab(counter).allowPriceEdit}
            />
          </Stack>
          <Flex key={activeTabId} direction="column" w="max(330px, 25%)">
            <PosTotalPanel {...view} />
          </Flex>
        </Flex>
        <PosShortcutGrid />
      </Paper>
      {previewed && (
        <ThermalPrintDialog voucher={previewed} initialPaper={paper} onPaperChange={setPaper} onClose={closePreview} />
      )}
    </Page>
  );
}

/**
 * The shell is handed over as a component, so that `PosEngine` can draw it with the view it
 * provides.
 */
export default function PosSalesScreen() {
  return <PosEngine screen="keyboard" View={PosKeyboardShell} />;
}
