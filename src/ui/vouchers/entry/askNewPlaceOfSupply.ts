import { toNumber } from "#shared/money.ts";
import type { VoucherGraph } from "#shared/records/index.ts";
import { stateOf } from "#shared/states.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";

/** The state of the party where it is another by now than the stored voucher's, and the user wants to go by it. */
export async function askNewPlaceOfSupply(voucher: VoucherGraph): Promise<number | null> {
  const stored = toNumber(voucher.place_of_supply);
  const present = stateOf(voucher.party);
  if (!stored || !present || stored === present) return null;
  const updates = await confirm({
    title: "Place of Supply Changed",
    message: "Party's place of supply has changed. Do you want to update the sale place of supply?",
    confirmLabel: "Yes, Update",
    cancelLabel: "No, Keep Original",
  });
  return updates ? present : null;
}
