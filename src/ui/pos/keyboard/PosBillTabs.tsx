/*
 * Draws one tab for each open bill of the counter, with its party and payable amount, and a button
 * that opens another bill. The tabs hold no state of their own: switching and closing are
 * dispatched as changes to the counter, and the new `activeTabId` comes back through props.
 */
import { ActionIcon, CloseButton, Tabs, Text } from "@mantine/core";
import { IconPlus } from "@tabler/icons-react";
import { memo } from "react";
import { formatFixedAmount } from "#shared/values/money.ts";
import { onceEvenIfSlow } from "#ui/core/kit/buttons.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { billTotals } from "#ui/vouchers/index.ts";
import { changeTabs, keepingTexts } from "../engine/actions.ts";
import type { Counter, PosBillTab } from "../engine/counterSlice.ts";
import { closeTab, switchToTab } from "../engine/tabs.ts";
import { billFacts } from "../panel/billFacts.ts";
import { openNext } from "../panel/CustomerPicker.tsx";
import classes from "./keyboard.module.css";

/**
 * Memoised on the tab object, so a tab whose bill did not change is not drawn again while another
 * bill is edited.
 */
const BillTab = memo(function BillTab({ tab: { id, bill } }: { tab: PosBillTab }) {
  const dispatch = useAppDispatch();
  const { party } = billFacts(bill);
  // The close button stands beside the tab, not in it, since one button must not hold another.
  // `tabIndex` -1 keeps it out of the Tab order. The two ids have to match the ones that the sales
  // screen gives its panel.
  return (
    <div className={classes.tab}>
      <Tabs.Tab value={id} id={`bill-tab-${id}`} aria-controls={`bill-panel-${id}`}>
        <Text span inherit truncate fw={500}>
          {party}
        </Text>{" "}
        <Text span inherit c="dimmed">
          {formatFixedAmount(billTotals(bill).payable)}
        </Text>
      </Tabs.Tab>
      <CloseButton
        size="xs"
        tabIndex={-1}
        aria-label={`${translate("Close")} ${party}`}
        onClick={onceEvenIfSlow(() => dispatch(changeTabs((counter) => closeTab(counter, id))))}
      />
    </div>
  );
});

export function PosBillTabs({ counter: { tabs, activeTabId, saving } }: { counter: Counter }) {
  const dispatch = useAppDispatch();
  // Arrow keys move along the tabs without switching bills, as `activateTabWithKeyboard` is off.
  // An empty id from `onChange` is ignored. No new bill can be opened from here while a save is
  // running.
  return (
    <Tabs
      unstyled
      className={classes.tabs}
      activateTabWithKeyboard={false}
      value={activeTabId}
      onChange={(id) => id && dispatch(keepingTexts(changeTabs((counter) => switchToTab(counter, id))))}
    >
      <Tabs.List aria-label={translate("Bills")}>
        {tabs.map((tab) => (
          <BillTab key={tab.id} tab={tab} />
        ))}
      </Tabs.List>
      <ActionIcon
        aria-label={translate("Open new bill tab")}
        disabled={saving !== null}
        onClick={() => dispatch(openNext())}
      >
        <IconPlus size={16} />
      </ActionIcon>
    </Tabs>
  );
}
