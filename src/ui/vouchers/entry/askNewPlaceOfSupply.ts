import type { VoucherGraph } from "#shared/records/index.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { newPlaceOf } from "./storedBill.ts";

/** The state of the party where it is another by now than the stored voucher's, and the user wants to go by it. */
export async function askNewPlaceOfSupply(voucher: VoucherGraph, takesNewGstin: boolean): Promise<number | null> {
  const present = newPlaceOf(voucher);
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
