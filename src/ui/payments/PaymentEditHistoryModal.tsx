/*
 * Shows the edit history of one payment in a dialog, in an area 420 pixels high, or 65% of the
 * window's height where that is less.
 */
import { Stack } from "@mantine/core";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { EditHistoryTable } from "#ui/core/kit/history/EditHistoryTable.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { editPaymentHistory } from "./store.ts";

export function PaymentEditHistoryModal({ paymentId, onClose }: { paymentId: number; onClose(): void }) {
  const query = useQuery(editPaymentHistory, paymentId);
  return (
    <Dialog title="Edit Payment History" size={780} onClose={onClose}>
      <Stack h="min(420px, 65dvh)">
        <EditHistoryTable query={query} />
      </Stack>
    </Dialog>
  );
}
