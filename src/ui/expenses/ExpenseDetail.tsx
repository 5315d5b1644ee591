/*
 * Shows one expense in a dialog, with ways to edit it, delete it or look at its edit history. The
 * dialog doesn't open the form or reread the list itself: it closes with a word that tells the
 * caller what to do next. History replaces the details for as long as it is open and leads back to
 * them when closed.
 */
import { ActionIcon, Menu, Stack } from "@mantine/core";
import { IconDotsVertical, IconHistory, IconPencil, IconTrash } from "@tabler/icons-react";
import { useState } from "react";
import type { Expense } from "#shared/records/index.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { HeadedDialog } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { Detail, DetailPanel } from "#ui/core/kit/figures/Detail.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import type { ChangeRules } from "#ui/core/kit/history/changes.ts";
import { EditHistoryTable } from "#ui/core/kit/history/EditHistoryTable.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { formatExpenseDateTime, modeOf } from "./looks.ts";
import { deleteExpense, expenseHistory } from "./store.ts";

/**
 * Both parts go by the field names of the record. `hidden` names fields to leave out of the
 * history, and `texts` turns stored values into what the user reads.
 */
const historyRules: ChangeRules = {
  hidden: ["version", "updated_by"],
  texts: {
    spent_at: (time) => formatExpenseDateTime(String(time)),
    payment_mode: (mode) => translate(modeOf(mode).label),
  },
};

/**
 * Mounted just while the history is open, so the history isn't queried for an expense that is
 * merely looked at. The hook inside the JSX is still called on each render, as React requires.
 */
function ExpenseHistoryModal({ id, onClose }: { id: number; onClose(): void }) {
  return (
    <Dialog title="Edit Expense History" size={760} onClose={onClose}>
      <EditHistoryTable
        query={useQuery(expenseHistory, id)}
        rules={historyRules}
        empty="No edit history found."
        unchanged="No field changes recorded"
      />
    </Dialog>
  );
}

/**
 * The stack takes the dialog's initial focus through `data-autofocus`; `tabIndex={-1}` makes a
 * plain container focusable by script without adding a tab stop. Otherwise focus would go to a
 * control such as a button. `recipient_user_id` decides whether the payee is a user, shown by
 * `recipient_name`, or someone entered as `payee_name`. Notes keep their line breaks through
 * `pre-wrap`.
 */
function Sections({ expense }: { expense: Expense }) {
  return (
    <Stack gap="sm" tabIndex={-1} data-autofocus style={{ outline: 0 }}>
      <DetailPanel title="Key Details">
        <Detail label="Purpose">{expense.purpose}</Detail>
        <Detail label="Amount">
          <PriceText price={expense.amount} />
        </Detail>
      </DetailPanel>
      <DetailPanel title="Payment Details">
        <Detail label="Spent At">{formatExpenseDateTime(expense.spent_at)}</Detail>
        <Detail label="Payment Mode">{expense.payment_mode && translate(modeOf(expense.payment_mode).label)}</Detail>
        <Detail label="Category">{expense.category_name}</Detail>
        <Detail label={expense.recipient_user_id ? "Payee" : "Payee Name"}>
          {expense.recipient_user_id ? expense.recipient_name : expense.payee_name}
        </Detail>
      </DetailPanel>
      <DetailPanel title="Additional Information">
        <Detail label="Reference">{expense.reference}</Detail>
        <Detail label="Notes">
          {expense.notes && <span style={{ whiteSpace: "pre-wrap" }}>{expense.notes}</span>}
        </Detail>
      </DetailPanel>
    </Stack>
  );
}

/**
 * `onClose` without an argument means nothing changed. "edit" asks the caller to open the form,
 * "deleted" to read the list again.
 */
export function ExpenseDetail({ expense, onClose }: { expense: Expense; onClose(then?: "edit" | "deleted"): void }) {
  const dispatch = useAppDispatch();
  const isStaff = useAppSelector(selectIsStaff);
  const { run } = useBusy();
  const [showsHistory, setShowsHistory] = useState(false);

  async function remove() {
    if (!(await confirmDelete())) return;
    // `unwrap` throws if the deletion was rejected, so the dialog stays open and "deleted" is not
    // reported.
    await dispatch(deleteExpense(expense)).unwrap();
    onClose("deleted");
  }

  // Has to stay below the hooks: returning before one of them would change their number between
  // renders. The component stays mounted, so closing the history brings the details back.
  if (showsHistory) return <ExpenseHistoryModal id={expense.id} onClose={() => setShowsHistory(false)} />;

  // Staff get the menu without Delete, but can still edit and see the history.
  const actions = (
    <>
      <ToolButton label="Edit" icon={IconPencil} onClick={() => onClose("edit")} />
      <Menu position="bottom-end">
        <Menu.Target>
          <ActionIcon variant="default" size="input-sm" aria-label={translate("More expense actions")}>
            <IconDotsVertical size={16} />
          </ActionIcon>
        </Menu.Target>
        <Menu.Dropdown>
          {!isStaff && (
            <Menu.Item color="red" leftSection={<IconTrash size={16} />} onClick={() => run(remove)}>
              {translate("Delete")}
            </Menu.Item>
          )}
          <Menu.Item leftSection={<IconHistory size={16} />} onClick={() => setShowsHistory(true)}>
            {translate("Edit History")}
          </Menu.Item>
        </Menu.Dropdown>
      </Menu>
    </>
  );
  // The arrow function drops whatever the dialog passes to its close handler, so that it can't be
  // taken for `then`.
  return (
    <HeadedDialog
      title={translate("Expense details")}
      actions={actions}
      size={640}
      closeButtonProps={{ "aria-label": translate("Close expense details"), title: translate("Close") }}
      onClose={() => onClose()}
    >
      <Sections expense={expense} />
    </HeadedDialog>
  );
}
