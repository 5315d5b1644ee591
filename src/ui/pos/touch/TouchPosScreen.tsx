/*
 * Lays out the touch point of sale: bill details and product shelf on one side, totals and the
 * save button on the other. PosEngine supplies the view, and the parts change the bill by
 * dispatching actions rather than by calling each other. The goods are read once here and serve
 * both the shelf and the scanner. Whether the review dialog is open is also held here, because the
 * scanner has to behave differently while it is. The totals panel is keyed by the active tab, so
 * switching tabs mounts a new one and carries over no local state.
 */
import { Button, Flex, Group, Paper, Stack, Text, Title } from "@mantine/core";
import { useDisclosure } from "@mantine/hooks";
import { onceEvenIfSlow } from "#ui/core/kit/buttons.tsx";
import { refusing } from "#ui/core/kit/fields/refusal.ts";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { ErrorListAlert } from "#ui/core/kit/states.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { useScanner } from "#ui/vouchers/index.ts";
import { dismissError, keepingTexts, keepMissed, pickProduct, undoKeys } from "../engine/actions.ts";
import { PosEngine, type PosView } from "../engine/PosEngine.tsx";
import { saveAndPrint } from "../engine/save.ts";
import { focusShelfSearch } from "../keys/focus.ts";
import { usePosHotkeys } from "../keys/usePosHotkeys.ts";
import { billFacts } from "../panel/billFacts.ts";
import { CustomerBalance } from "../panel/CustomerBalance.tsx";
import { askForCustomer, CustomerPicker } from "../panel/CustomerPicker.tsx";
import { PosTotalPanel } from "../panel/PosTotalPanel.tsx";
import { useGoods } from "../products/useGoods.ts";
import { ProductShelf } from "./ProductShelf.tsx";
import { ReviewBillDialog } from "./ReviewBillDialog.tsx";

/**
 * The picker takes the place of the balance while partyPickerOpen is set. The Change button
 * prevents the default of its mouse down, so pressing it does not pull focus out of the field in
 * use.
 */
function TouchBillHeader({ counter: { partyPickerOpen }, bill }: PosView) {
  const dispatch = useAppDispatch();
  const { number, date, party } = billFacts(bill);
  return (
    <Paper withBorder px="md" py="xs">
      <Group gap="xl" wrap="nowrap">
        <Detail label="Bill Number">
          <Text inherit textWrap="nowrap">
            {number}
          </Text>
        </Detail>
        <Detail label="Bill Date">
          <Text inherit textWrap="nowrap">
            {date}
          </Text>
        </Detail>
        <Detail label="Customer">
          <Text inherit lineClamp={1}>
            {party}
          </Text>
        </Detail>
        <Group gap="sm" flex={1} justify="flex-end" wrap="nowrap">
          {partyPickerOpen ? <CustomerPicker /> : <CustomerBalance flex="1 0 360px" party={bill.party} />}
          <Button
            variant="default"
            onMouseDown={(event) => event.preventDefault()}
            onClick={onceEvenIfSlow(() => dispatch(askForCustomer(true)))}
          >
            {translate("Change")}
          </Button>
        </Group>
      </Group>
    </Paper>
  );
}

function TouchShell(view: PosView) {
  const { counter, bill, totals } = view;
  const dispatch = useAppDispatch();
  const [isReviewing, review] = useDisclosure();
  // Shared by the hotkeys and the Create Bill button, so both save in the same way.
  const save = () => dispatch(saveAndPrint());
  const goods = useGoods();
  usePosHotkeys(counter, save);
  // Wires scans to the bill: a product found is picked, and a code without one is kept as missed.
  // While awaitsGoods holds, the screen refuses input with a waiting message, but a failed load
  // lifts that refusal, as the wait would have no end.
  const awaitsGoods = useScanner(bill, {
    find: goods.data?.find,
    throughDialog: isReviewing,
    // Takes back, through undoKeys, the change that the scanner hook hands over.
    undo: (change) => dispatch(undoKeys(change)),
    // An open review dialog answers true at once, so focus is not moved to the search box behind
    // it.
    takeKeys: () => isReviewing || focusShelfSearch(),
    add: (product) => dispatch(pickProduct(product)),
    miss: (code) => dispatch(keepMissed(code)),
  });

  return (
    <Page title="Touch POS">
      {counter.error && <ErrorListAlert error={counter.error} onClose={() => dispatch(dismissError())} />}
      <Flex
        flex={1}
        mih={0}
        gap="sm"
        m={-6}
        {...refusing(awaitsGoods && !goods.error ? translate("Please wait…") : null)}
      >
        <Stack flex={1} miw={0} gap="xs">
          <TouchBillHeader {...view} />
          <ProductShelf goods={goods} lines={bill.lines} />
        </Stack>
        <Paper withBorder p="sm" w="max(360px, 27%)">
          <Stack h="100%" gap="xs">
            <Group justify="space-between">
              <Title order={2} fz="lg">
                {translate("Current Bill")}
              </Title>
              <Button variant="light" onClick={review.open}>
                {`${translate("Items")} (${bill.lines.length})`}
              </Button>
            </Group>
            <PosTotalPanel key={counter.activeTabId} {...view} />
            <Button size="md" flex="none" loading={counter.saving !== null} onClick={onceEvenIfSlow(save)}>
              {translate("Create Bill")}
            </Button>
          </Stack>
        </Paper>
      </Flex>
      {isReviewing && (
        <ReviewBillDialog bill={bill} totals={totals} onClose={() => dispatch(keepingTexts(review.close))} />
      )}
    </Page>
  );
}

/**
 * The engine is told which screen it serves and draws TouchShell as its view.
 */
export default function TouchPosScreen() {
  return <PosEngine screen="touch" View={TouchShell} />;
}
