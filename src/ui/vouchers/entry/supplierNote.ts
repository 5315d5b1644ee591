import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import type { EnteredVoucher } from "../sale/bill.ts";

/** What a supplier heads "Credit Note" is a debit note here: he owes what it says. */
export async function confirmCreditNote({ bill, opened }: EnteredVoucher): Promise<boolean> {
  const { type, party } = bill;
  if (type !== "credit_note" || party?.type !== "supplier" || party.id === opened?.party_id) return true;
  return confirm({
    title: "Credit note for a supplier?",
    message:
      "You would owe this supplier more, and the note would be filed as one for a sale. Enter a supplier's credit note as a Debit Note, or as a Purchase Return if goods go back.",
    confirmLabel: "Save anyway",
    danger: true,
  });
}
