import { Button, Flex, Group, Stack } from "@mantine/core";
import { IconArrowLeft } from "@tabler/icons-react";
import { type ComponentType, useState } from "react";
import { useNavigate } from "react-router";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { addItem, cartItemFromProduct, changeLine, removeLine, useBillRules } from "#ui/vouchers/index.ts";
import { focusProductSearch } from "../keys/focus.ts";
import { useShortcuts } from "../keys/useShortcuts.ts";
import { ProductSearch } from "../products/ProductSearch.tsx";
import { useGoods } from "../products/useGoods.ts";
import { AddChargesModal, EditCustomerModal, type QuickDialogProps, ReceiveAmountModal } from "./dialogs.tsx";
import { newQuickBill, placeOrder } from "./order.ts";
import { QuickBillItemStack } from "./QuickBillItemStack.tsx";
import { KeyHint, QuickBillSummary } from "./QuickBillSummary.tsx";

function TabStrip({ onBack }: { onBack(): void }) {
  return (
    <Group component="header" gap="sm">
      <Button variant="default" aria-label={translate("Back")} onClick={onBack}>
        <IconArrowLeft size={16} />
        <KeyHint keys="Esc" />
      </Button>
      <Button component="h1" variant="light" m={0} style={{ cursor: "default" }}>
        {translate("Current Bill")}
        <KeyHint keys="Ctrl + 1" />
      </Button>
      <Button variant="default" onClick={() => notify.info("BillTab")}>
        {translate("Bill #1")}
        <KeyHint keys="Ctrl + 1" />
      </Button>
      <Button variant="default" onClick={() => notify.info("Bill Holded")}>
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
  const rules = { ...useBillRules(), priceListItems: [] };
  const [bill, setBill] = useState(newQuickBill);
  const { busy, run } = useBusy();
  useNavigationGuard(() => bill.lines.length > 0);

  async function edit(EditDialog: ComponentType<QuickDialogProps>) {
    const changed = await openDialog<typeof bill>((close) => <EditDialog bill={bill} onClose={close} />);
    if (changed) setBill(changed);
  }

  async function save() {
    await dispatch(placeOrder(bill));
    notify.success("Order Placed!");
    setBill(newQuickBill());
    focusProductSearch();
  }

  const leave = () => navigate("/");
  useShortcuts({
    F1: focusProductSearch,
    F3: () => edit(AddChargesModal),
    F4: () => edit(ReceiveAmountModal),
    F5: () => edit(EditCustomerModal),
    F7: () => run(save),
    Escape: leave,
  });

  return (
    <Stack component="main" h="100%" p="sm" gap="sm" bg="var(--page-background)">
      <TabStrip onBack={leave} />
      <Flex flex={1} mih={0} gap="sm">
        <Stack flex={1} miw={0} gap="sm">
          <ProductSearch
            goods={goods}
            placeholder="Search by Item Name/Code or Scan Barcode [F1]"
            onPick={(product) => setBill(addItem(bill, cartItemFromProduct(product, bill.type), rules))}
          />
          <QuickBillItemStack
            lines={bill.lines}
            onQuantity={(key, quantity) => setBill(changeLine(bill, key, { quantity }, rules))}
            onDelete={(key) => setBill(removeLine(bill, key))}
          />
        </Stack>
        <QuickBillSummary bill={bill} isSaving={busy} onEdit={edit} onSave={() => run(save)} />
      </Flex>
    </Stack>
  );
}
