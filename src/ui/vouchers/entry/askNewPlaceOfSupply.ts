import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";

/** The `present` state, from `newPlaceOf`, if the user wants a stored voucher to go by it. */
export async function askNewPlaceOfSupply(present: number | null, takesNewGstin: boolean): Promise<number | null> {
  if (!present) return null;
  const updates = await confirm({
    title: "Place of Supply Changed",
    message: "Party's place of supply has changed. Do you want to update the sale place of supply?",
    confirmLabel: "Yes, Update",
    cancelLabel: "No, Keep Original",
    // Without a new GSTIN, the place was probably chosen by hand, and Enter keeps it.
    danger: !takesNewGstin,
  });
  return updates ? present : null;
}
