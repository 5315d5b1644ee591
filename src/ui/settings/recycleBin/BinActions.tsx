/*
 * Offers to restore a deleted record or to delete it for good. Both ask the user first, then run
 * the bin's action on the agreed records one after another, show a single notice for the whole run
 * and reload the bin's list. Which records belong together is worked out from the deleted list in
 * the store.
 */
import { IconRestore, IconTrash } from "@tabler/icons-react";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { ask, confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import type { BinPage } from "./binPages.tsx";
import type { DeletedRecord } from "./store.ts";

/** Asks what to restore. A package may bring its deleted plans, add-ons and fees along; they cannot come back without it. */
async function recordsToRestore(record: DeletedRecord, deleted: DeletedRecord[]): Promise<DeletedRecord[]> {
  // Number lets a parent id held as text match a numeric id, as "12" does 12; an undefined one
  // becomes NaN, which equals no id. Throwing ends the restore before any question or request.
  if (deleted.some(({ id }) => id === Number(record.parent_product)))
    throw new Error("Restore the related package first.");
  const items = deleted.filter(({ parent_product }) => Number(parent_product) === record.id);
  if (items.length === 0) {
    const question = { title: "Restore", message: "Are you sure want to restore this item?" };
    return (await confirm({ ...question, confirmLabel: "Yes, Restore", cancelLabel: "No, Cancel" })) ? [record] : [];
  }
  const withItems = await ask({
    title: "Restore",
    message: "Do you want to restore the package and all related items (addons, plans, setup fee)?",
    confirmLabel: "Yes, Restore All Items",
    cancelLabel: "No, Restore Only Package",
  });
  // There are three answers: undefined restores nothing, false the package alone, true the package
  // with its items. The package stays first in the list, because its items cannot come back before
  // it.
  if (withItems === undefined) return [];
  return withItems ? [record, ...items] : [record];
}

export function BinActions({ page: { bin, restored, purged }, record }: { page: BinPage; record: DeletedRecord }) {
  const dispatch = useAppDispatch();
  const deleted = useAppSelector(bin.list.select).data ?? [];

  async function apply(
    action: typeof bin.restore,
    records: DeletedRecord[],
    { success, failure }: BinPage["restored"],
  ) {
    let refusal: string | undefined;
    // Runs in order, not in parallel, so a package is back before its items. The first failure
    // ends the loop, and records already handled stay as they are.
    for (const { id } of records) {
      const outcome = await dispatch(action(id));
      if (!action.rejected.match(outcome)) continue;
      // Only these refusals name something that the user can put right.
      refusal = (outcome.error.code?.endsWith(".in_use") && outcome.error.message) || failure;
      break;
    }
    if (refusal) notify.error(refusal);
    else notify.success(success);
    // Reloads after a failure too, since earlier records of the run may have left the bin.
    await dispatch(bin.list.fetch(undefined));
  }

  async function restore() {
    const records = await recordsToRestore(record, deleted);
    // An empty list means that the user backed out, so no request or notice follows.
    if (records.length === 0) return;
    await apply(
      bin.restore,
      records,
      records.length > 1 ? { ...restored, failure: "Error restoring packages" } : restored,
    );
  }

  async function purge() {
    const question = { title: "Delete", message: "Are you sure want to permanently delete?", danger: true };
    if (await confirm({ ...question, confirmLabel: "Yes, Delete", cancelLabel: "No, Cancel" }))
      await apply(bin.purge, [record], purged);
  }

  return (
    <>
      <IconButton label="Restore" icon={IconRestore} onClick={restore} />
      <IconButton label="Delete" icon={IconTrash} color="red" onClick={purge} />
    </>
  );
}
