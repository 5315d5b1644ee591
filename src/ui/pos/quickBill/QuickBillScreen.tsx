/*
 * Puts the plain counter together inside `PosEngine`: held bills on top, search and lines at the
 * left, totals at the right. The shell keeps no bill of its own: handlers dispatch engine actions,
 * and the outcome comes back as `counter`, `bill` and `totals`. Buttons, shortcut keys and the
 * scanner meet in the same few handlers, so a change to one of these reaches every way in. Saving
 * runs through `submitBill`, which is given `placeOrder` for this kind of bill.
 */
import { Button, Flex, Group, Stack } from "@mantine/core";
import { IconArrowLeft } from "@tabler/icons-react";
import { type ComponentType, useEffect } from "react";
import { useNavigate } from "react-router";
import type { ProductGraph } from "#shared/records/index.ts";
import { onceEvenIfSlow } from "#ui/core/kit/buttons.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { BusinessBadge } from "#ui/core/kit/page/BusinessBadge.tsx";
import { ErrorListAlert } from "#ui/core/kit/states.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { useScanner } from "#ui/vouchers/index.ts";
import {
  changeLater,
  changeTabs,
  dismissError,
  keepingTexts,
  missCode,
  openTab,
  pickProduct,
  undoKeys,
} from "../engine/actions.ts";
import { PosEngine, type PosView } from "../engine/PosEngine.tsx";
import { submitBill } from "../engine/save.ts";
import { maxOpenBills, resumeTab } from "../engine/tabs.ts";
import { emptyProductSearch, focusProductSearch, returnToSearch } from "../keys/focus.ts";
import { useShortcuts } from "../keys/useShortcuts.ts";
import { ProductSearch } from "../products/ProductSearch.tsx";
import { useGoods } from "../products/useGoods.ts";
import { AddChargesModal, EditCustomerModal, type QuickDialogProps, ReceiveAmountModal } from "./dialogs.tsx";
import { placeOrder } from "./order.ts";
import { QuickBillItemStack } from "./QuickBillItemStack.tsx";
import { KeyHint, QuickBillSummary } from "./QuickBillSummary.tsx";

/** Each held bill has a digit key. */
const heldNumbers = Array.from({ length: maxOpenBills - 1 }, (_, index) => index + 1);

interface TabStripProps {
  heldCount: number;
  onBack(): void;
  onHold(): void;
  /**
   * Counts from zero, while the buttons and keys count from one: "Bill #1" resumes index 0.
   */
  onResume(index: number): void;
}

/**
 * Draws as many numbered buttons as there are held bills: a `heldCount` of 2 gives 1 and 2. The
 * key hints are text alone; the keys are bound in `QuickBillShell`.
 */
function TabStrip({ heldCount, onBack, onHold, onResume }: TabStripProps) {
  return (
    <Group component="header" gap="sm">
      <Button variant="default" aria-label={translate("Back")} onClick={onBack}>
        <IconArrowLeft size={16} />
        <KeyHint keys="Esc" />
      </Button>
      <Button component="h1" variant="light" m={0} style={{ cursor: "default" }}>
        {translate("Current Bill")}
      </Button>
      <BusinessBadge />
      {heldNumbers.slice(0, heldCount).map((number) => (
        <Button key={number} variant="default" onClick={onceEvenIfSlow(() => onResume(number - 1))}>
          {`${translate("Bill #")}${number}`}
          <KeyHint keys={`Ctrl + ${number}`} />
        </Button>
      ))}
      <Button variant="default" onClick={onceEvenIfSlow(onHold)}>
        + {translate("Hold Bill & Create New")}
        <KeyHint keys="Ctrl + N" />
      </Button>
    </Group>
  );
}

function QuickBillShell({ counter, bill, totals }: PosView) {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const goods = useGoods();

  const add = (product: ProductGraph) => dispatch(pickProduct(product));
  // Until the products have loaded, `find` is undefined. Picks from a scan and from the search
  // both go through `add`.
  useScanner(bill, {
    find: goods.data?.find,
    undo: (change) => dispatch(undoKeys(change)),
    leaveField: focusProductSearch,
    takeKeys: focusProductSearch,
    add(product, isLate) {
      add(product);
      // A late product leaves the search text as it stands; otherwise the search is emptied once
      // the product is picked.
      if (!isLate) emptyProductSearch();
    },
    miss: (code) => dispatch(missCode(code)),
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: the bill after a saved one is a reason to go back to the search
  useEffect(returnToSearch, [bill.draftId]);

  // Takes the dialog's component, not an element, because the bill to edit is known only when
  // `changeLater` calls back. What the dialog closes with is a function from bill to bill, to be
  // applied afterwards.
  const edit = (EditDialog: ComponentType<QuickDialogProps>) =>
    dispatch(changeLater((open) => openDialog((close) => <EditDialog bill={open} onClose={close} />)));

  const save = () => dispatch(submitBill(placeOrder));
  const resume = (index: number) => dispatch(keepingTexts(changeTabs((open) => resumeTab(open, index))));
  // Built here but run only when dispatched, by the button or by Ctrl+N, so the check for lines
  // sits inside it.
  const hold = keepingTexts(() => {
    if (bill.lines.length === 0) throw new Error("Please add products first");
    // The notice depends on the answer of `openTab`; when that is falsy, nothing is announced.
    if (dispatch(openTab())) notify.success("Bill Holded");
  });

  const leave = () => navigate("/");
  // The digit keys are bound for every possible held bill, not just for those in use, so
  // `resumeTab` can be given an index at which no bill is held.
  useShortcuts({
    F1: focusProductSearch,
    F3: () => edit(AddChargesModal),
    F4: () => edit(ReceiveAmountModal),
    F5: () => edit(EditCustomerModal),
    F7: save,
    "Ctrl+N": () => dispatch(hold),
    ...Object.fromEntries(heldNumbers.map((number) => [`Ctrl+${number}`, () => resume(number - 1)])),
    Escape: leave,
  });

  // The active bill is one of the tabs, hence one less for `heldCount`: three tabs show two
  // buttons. The key on the item table changes with the tab and the draft, so React builds the
  // inputs anew and nothing half typed moves from one bill to another.
  return (
    <Stack component="main" h="100%" p="sm" gap="sm" bg="var(--page-background)">
      <TabStrip heldCount={counter.tabs.length - 1} onBack={leave} onHold={() => dispatch(hold)} onResume={resume} />
      {counter.error && <ErrorListAlert error={counter.error} onClose={() => dispatch(dismissError())} />}
      <Flex flex={1} mih={0} gap="sm">
        <Stack flex={1} miw={0} gap="sm">
          <ProductSearch goods={goods} placeholder="Search by Item Name/Code or Scan Barcode [F1]" onPick={add} />
          <QuickBillItemStack key={`${counter.activeTabId} ${bill.draftId}`} lines={bill.lines} />
        </Stack>
        <QuickBillSummary bill={bill} totals={totals} isSaving={counter.saving !== null} onEdit={edit} onSave={save} />
      </Flex>
    </Stack>
  );
}

/** The plain counter: one cart at the products' own prices, one charge, one payment. */
export default function QuickBillScreen() {
  return <PosEngine screen="quickBill" View={QuickBillShell} />;
}
