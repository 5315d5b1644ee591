import { Button, Flex, Group, Stack } from "@mantine/core";
import { IconArrowLeft } from "@tabler/icons-react";
import { type ComponentType, useEffect, useMemo, useRef, useState } from "react";
import { useNavigate } from "react-router";
import type { ProductGraph } from "#shared/records/index.ts";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import {
  addItem,
  applyRules,
  type Bill,
  cartItemFromProduct,
  changeLine,
  removeLine,
  useBillRules,
  useScanner,
} from "#ui/vouchers/index.ts";
import { maxOpenBills } from "../engine/tabs.ts";
import { focusProductSearch, returnToSearch } from "../keys/focus.ts";
import { useShortcuts } from "../keys/useShortcuts.ts";
import { useCounterToasts } from "../panel/useCounterToasts.ts";
import { ProductSearch } from "../products/ProductSearch.tsx";
import { useGoods } from "../products/useGoods.ts";
import {
  AddChargesModal,
  type BillChange,
  EditCustomerModal,
  type QuickDialogProps,
  ReceiveAmountModal,
} from "./dialogs.tsx";
import { newQuickBill, placeOrder } from "./order.ts";
import { QuickBillItemStack } from "./QuickBillItemStack.tsx";
import { KeyHint, QuickBillSummary } from "./QuickBillSummary.tsx";

/** Each held bill has a digit key. */
const heldNumbers = Array.from({ length: maxOpenBills - 1 }, (_, index) => index + 1);

interface TabStripProps {
  heldCount: number;
  onBack(): void;
  onHold(): void;
  onResume(index: number): void;
}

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
      {heldNumbers.slice(0, heldCount).map((number) => (
        <Button key={number} variant="default" onClick={() => onResume(number - 1)}>
          {`${translate("Bill #")}${number}`}
          <KeyHint keys={`Ctrl + ${number}`} />
        </Button>
      ))}
      <Button variant="default" onClick={onHold}>
        + {translate("Hold Bill & Create New")}
        <KeyHint keys="Ctrl + N" />
      </Button>
    </Group>
  );
}

/** The plain counter: one cart at the products' own prices, one charge, one payment. */
export default function QuickBillScreen() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const goods = useGoods();
  const businessRules = useBillRules();
  const rules = useMemo(() => ({ ...businessRules, priceListItems: [] }), [businessRules]);
  const [bill, setBill] = useState(newQuickBill);
  useEffect(() => setBill((open) => applyRules(open, rules)), [rules]);
  const [held, setHeld] = useState<Bill[]>([]);
  const { busy, run } = useBusy();
  useNavigationGuard(() => bill.lines.length > 0 || held.length > 0);

  useCounterToasts("end");

  const ringUp = (open: Bill, products: ProductGraph[]) =>
    products.reduce((next, product) => addItem(next, cartItemFromProduct(product, open.type), rules), open);
  /** While a bill is being saved: what is rung up meanwhile, which belongs to the next one, and whether it was stored. */
  const saving = useRef<{ products: ProductGraph[]; isStored: Promise<boolean> }>(null);

  function add(product: ProductGraph) {
    if (saving.current) saving.current.products.push(product);
    else setBill((open) => ringUp(open, [product]));
  }

  useScanner(bill, {
    find: goods.data?.find,
    undo: (change) => setBill((open) => change(open, rules)),
    leaveField: focusProductSearch,
    add,
  });

  async function edit(EditDialog: ComponentType<QuickDialogProps>) {
    const save = saving.current;
    const open = save ? ringUp(newQuickBill(), save.products) : bill;
    const change = await openDialog<BillChange>((close) => <EditDialog bill={open} onClose={close} />);
    if (change && (!save || (await save.isStored))) setBill(change);
  }

  function show(next: Bill) {
    setBill(next);
    focusProductSearch();
  }

  async function save() {
    requireTakenTexts();
    const placing = dispatch(placeOrder(bill));
    const isStored = placing.then(
      () => true,
      () => false,
    );
    const products: ProductGraph[] = [];
    saving.current = { products, isStored };
    try {
      await placing;
      notify.success("Order Placed!");
      setBill(newQuickBill());
      returnToSearch();
    } finally {
      saving.current = null;
      setBill((open) => ringUp(open, products));
    }
  }

  const sayWait = () => notify.warning("Please wait…");
  const onSave = () => (saving.current?.products.length ? sayWait() : run(save));

  function hold() {
    requireTakenTexts();
    if (bill.lines.length === 0) throw new Error("Please add products first");
    if (held.length === heldNumbers.length) throw new Error("Maximum 9 bills can be opened at once.");
    setHeld([...held, bill]);
    show(newQuickBill());
    notify.success("Bill Holded");
  }

  /** A bill that is under way takes the place of the one resumed. */
  function resume(index: number) {
    const resumed = held[index];
    if (!resumed) return;
    requireTakenTexts();
    setHeld(bill.lines.length > 0 ? held.with(index, bill) : held.toSpliced(index, 1));
    show(applyRules(resumed, rules));
  }

  const leave = () => navigate("/");
  // A bill is never put aside while it is being saved.
  const onHold = () => (saving.current ? sayWait() : run(hold));
  const onResume = (index: number) => (saving.current ? sayWait() : run(() => resume(index)));
  useShortcuts({
    F1: focusProductSearch,
    F3: () => edit(AddChargesModal),
    F4: () => edit(ReceiveAmountModal),
    F5: () => edit(EditCustomerModal),
    F7: onSave,
    "Ctrl+N": onHold,
    ...Object.fromEntries(heldNumbers.map((number) => [`Ctrl+${number}`, () => onResume(number - 1)])),
    Escape: leave,
  });

  return (
    <Stack component="main" h="100%" p="sm" gap="sm" bg="var(--page-background)">
      <TabStrip heldCount={held.length} onBack={leave} onHold={onHold} onResume={onResume} />
      <Flex flex={1} mih={0} gap="sm">
        <Stack flex={1} miw={0} gap="sm">
          <ProductSearch goods={goods} placeholder="Search by Item Name/Code or Scan Barcode [F1]" onPick={add} />
          <QuickBillItemStack
            key={bill.draftId}
            lines={bill.lines}
            onQuantity={(key, quantity) => setBill((open) => changeLine(open, key, { quantity }, rules))}
            onDelete={(key) => setBill((open) => removeLine(open, key))}
          />
        </Stack>
        <QuickBillSummary bill={bill} isSaving={busy} onEdit={edit} onSave={onSave} />
      </Flex>
    </Stack>
  );
}
