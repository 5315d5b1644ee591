/*
 * Lists the price lists in a table, newest first, and opens the clicked one in a dialog over the
 * page. The table draws on one query, which is read again by the refresh button, on reconnecting
 * and after a deletion. The opened list is local state, and clearing it closes the dialog.
 * Creating goes to a route of its own.
 */
import { Group } from "@mantine/core";
import { useState } from "react";
import { useNavigate } from "react-router";
import type { PriceList } from "#shared/records/priceLists.ts";
import { CreateButton, RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { byDay, dateTimeColumn, numberColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { PriceListDetails, rateText, typeText } from "./PriceListDetails.tsx";
import { deletePriceList, priceLists } from "./store.ts";

/**
 * `as const` keeps the kind as the literal "text". A plain object would widen it to string.
 */
const filter = { kind: "text" } as const;

const columns = [
  textColumn<PriceList>("Name", (list) => list.name, { filter }),
  textColumn<PriceList>("Code", (list) => list.code, { filter }),
  textColumn<PriceList>("Type", typeText, { filter }),
  numberColumn<PriceList>("Discount", (list) => list.discount_rate, { filter, cell: rateText, width: 140 }),
  dateTimeColumn<PriceList>("Created At", (list) => list.created_at, byDay),
];

export default function PriceListPage() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const query = useQuery(priceLists);
  // The sort names its column by header, so this text must match the header given in `columns`.
  const table = useTable(query.data, columns, { header: "Created At", descending: true });
  const [opened, setOpened] = useState<PriceList | null>(null);

  // Runs from the dialog's Delete button. A refusal or a failure returns early and leaves the
  // dialog open on the same list.
  async function remove({ id }: PriceList) {
    if (!(await confirmDelete())) return;
    try {
      // `unwrap` makes a rejected deletion throw, which is what leads to the `catch`.
      await dispatch(deletePriceList(id)).unwrap();
    } catch {
      notify.error("Failed to delete price list");
      return;
    }
    // The rows are read again before the dialog closes, so the user does not come back to a table
    // that still shows the deleted list.
    await query.refresh();
    setOpened(null);
    notify.success("Price List deleted successfully");
  }

  return (
    <Page
      title="Price Lists"
      beside={<RefreshButton onClick={query.refresh} />}
      actions={<CreateButton label="Create Price List" onClick={() => navigate("/catalog/priceList/create")} />}
    >
      <OfflineOverlay onReconnect={query.refresh}>
        <Group gap="sm">
          <ResetButton onClick={table.resetFilters} />
        </Group>
        <DataTable
          label="Price Lists"
          table={table}
          query={query}
          empty="No Price List found. Please create a new Price List."
          onRowClick={setOpened}
          fill
        />
      </OfflineOverlay>
      {opened && <PriceListDetails list={opened} onDelete={() => remove(opened)} onClose={() => setOpened(null)} />}
    </Page>
  );
}
