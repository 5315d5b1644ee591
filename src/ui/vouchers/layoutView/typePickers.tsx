/*
 * Opens a small dialog that offers the voucher types of one combined list as links to their create
 * screens. The list's key picks a title and a set of choices from a fixed table, and each choice
 * becomes a button whose target comes from `createPath`.
 */
import { Button, Stack } from "@mantine/core";
import { Link } from "react-router";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { translate } from "#ui/i18n/index.ts";
import { type combinedLists, createPath } from "../families.ts";

type CombinedList = keyof typeof combinedLists;

/**
 * The `Record` over the keys of `combinedLists` makes the compiler demand an entry here for a
 * combined list added there. `type` decides the link and the React key of a button, so it must not
 * repeat within one list; `label` is only the text handed to `translate`.
 */
const pickers: Record<CombinedList, { title: string; choices: { type: VoucherType; label: string }[] }> = {
  all_sales: {
    title: "Please Select a Sale type",
    choices: [
      { type: "sales_invoice", label: "Sales Invoice" },
      { type: "sales_return", label: "Sales Return" },
      { type: "credit_note", label: "Credit Note" },
      { type: "quote", label: "Quotation" },
    ],
  },
  all_purchase: {
    title: "Please Select a Purchase Type",
    choices: [
      { type: "purchase_invoice", label: "Purchase Invoice" },
      { type: "purchase_return", label: "Purchase Return" },
      { type: "debit_note", label: "Debit Note" },
      { type: "purchase_order", label: "Purchase Order" },
    ],
  },
};

/** Asks which voucher of a side to start. Following a link closes the dialog with its screen. */
export function openTypePicker(list: CombinedList): Promise<unknown> {
  const { title, choices } = pickers[list];
  return openDialog((close) => (
    <Dialog title={title} size="xs" onClose={() => close()}>
      <Stack gap="xs">
        {choices.map(({ type, label }) => (
          <Button key={type} component={Link} to={createPath(type)} variant="outline">
            {translate(label)}
          </Button>
        ))}
      </Stack>
    </Dialog>
  ));
}
