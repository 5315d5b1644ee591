/*
 * Shows the list of parties for the type that the route names. All parties are read at once and
 * narrowed here, so changing the type needs no new read of the list. The rows feed the table,
 * whose filters the reset button clears, and a click on a row opens that party's details in a
 * dialog. The summary strip above reads its own figures.
 */
import { Group } from "@mantine/core";
import { useMemo, useState } from "react";
import type { CategoryRow, LightParty } from "#shared/records/index.ts";
import { isWalkIn } from "#shared/records/parties.ts";
import { formatDateTime } from "#shared/time/dates.ts";
import { useCategories } from "#ui/catalogue/index.ts";
import { CreateButton, RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { byDay, byText, dateColumn, nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { SyncStatusCell } from "#ui/core/kit/table/SyncStatusCell.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { PartyDetailsDialog } from "../details/PartyDetailsDialog.tsx";
import { announceCreated, openPartyDialog } from "../editor/openPartyDialog.tsx";
import { PartiesTabs, useRouteList } from "./PartiesTabs.tsx";
import { PartySummaryStrip } from "./PartySummaryStrip.tsx";
import { type ListedType, partyList, partyMetrics } from "./store.ts";

function columnsOf(categories: CategoryRow[]) {
  // Null is allowed as a key so that a party without a category can be looked up; it finds nothing
  // and its cell has no name.
  const names = new Map<number | null, string>(categories.map(({ id, name }) => [id, name]));
  // Options are names, not ids, because the column's value is the name. The set turns two
  // categories of one name into a single option.
  const options = [...new Set(names.values())].map((name) => ({ value: name, label: name }));
  return [
    nameColumn<LightParty>("Name", (party) => party.name, byText),
    textColumn<LightParty>("Phone No", (party) => party.phone_number, { ...byText, width: 130 }),
    textColumn<LightParty>("Category", (party) => names.get(party.category_id), {
      width: 150,
      filter: { kind: "select", options },
    }),
    textColumn<LightParty>("GSTIN", (party) => party.gstin, { ...byText, width: 165 }),
    textColumn<LightParty>("Pin Code", (party) => party.pincode, { ...byText, width: 105 }),
    dateColumn<LightParty>("Customer Since", (party) => party.created_at, {
      width: 200,
      // The walk-in customer gets a dash in place of a creation time and sync status.
      cell: (party) =>
        isWalkIn(party) ? "-" : <SyncStatusCell row={party}>{formatDateTime(party.created_at)}</SyncStatusCell>,
      ...byDay,
    }),
  ];
}

const createButtons = { customer: { label: "Create Customers" }, supplier: { label: "Create Supplier" } };

function PartyList({ type }: { type: ListedType }) {
  const dispatch = useAppDispatch();
  const query = useQuery(partyList);
  const categories = useCategories("party");
  // `filter` makes a new array, so the in-place `reverse` leaves the stored rows as they are. Rows
  // read as 1, 2, 3 are listed as 3, 2, 1. The result is undefined until the data is there, which
  // the strip's wait relies on.
  const parties = useMemo(
    () => query.data?.filter((party) => type === "All" || party.type === type).reverse(),
    [query.data, type],
  );
  const columns = useMemo(() => columnsOf(categories), [categories]);
  const table = useTable(parties, columns);
  const [opened, setOpened] = useState<LightParty>();

  // Under "All" there is no one type to create, so no button is shown.
  const create = type !== "All" && (
    <CreateButton {...createButtons[type]} onClick={async () => announceCreated(await openPartyDialog({ type }))} />
  );
  const tools = (
    <Group gap="sm" wrap="nowrap">
      <ResetButton onClick={table.resetFilters} />
    </Group>
  );
  // Refreshing reads the metrics again as well, for the type on show, since the strip reads them
  // through a slice of their own. The strip waits only while there are no rows and a read is
  // running; a failed read of the list ends the wait too.
  return (
    <Page
      title={type === "All" ? "All Parties" : "Parties"}
      beside={<RefreshButton onClick={() => Promise.all([query.refresh(), dispatch(partyMetrics.fetch(type))])} />}
      actions={create}
    >
      <PartiesTabs action={tools} />
      <PartySummaryStrip type={type} waits={!parties && query.loading} />
      <DataTable label="Parties" table={table} query={query} onRowClick={setOpened} fill />
      {opened && <PartyDetailsDialog partyId={opened.id} onClose={() => setOpened(undefined)} />}
    </Page>
  );
}

export default function PartyListPage() {
  // The key makes a new list for each type, so the filters and the open dialog of one list do not
  // carry over to the next.
  const { type } = useRouteList();
  return <PartyList key={type} type={type} />;
}
