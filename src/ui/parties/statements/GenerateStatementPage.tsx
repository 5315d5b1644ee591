/*
 * Lets the user pick a party, a period and filters, tick vouchers, and turn them into a statement
 * PDF. The party, the filters and the bounds of the period form one query; its rows and the ticked
 * selection together give the chosen rows, from which the count, the total and the button are
 * drawn. Generating passes those rows through one more step, dispatches the request and opens the
 * preview with the address of the PDF. Choosing a party empties the selection, while a change of
 * filter leaves it alone.
 */
import { Button, Checkbox, Group, Paper, Select, Stack, Text } from "@mantine/core";
import { useState } from "react";
import { type PeriodKey, periodLabels } from "#shared/time/periods.ts";
import { sumMoney } from "#shared/values/money.ts";
import { RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { advice } from "#ui/core/kit/fields/advice.tsx";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { PaymentStatusBadge } from "#ui/core/kit/figures/PaymentStatusBadge.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { type Period, usePeriod } from "#ui/core/kit/period/usePeriod.ts";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { type Column, dateColumn, moneyColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useNavigateFromHere } from "#ui/core/routing/useNavigateFromHere.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { type Query, skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { type PartyChoice, PartyPicker } from "../directory/PartyPicker.tsx";
import { partyChoices } from "../directory/store.ts";
import {
  chosenRows,
  dueOf,
  keyOf,
  type Selection,
  type StatementChoice,
  type StatementVoucherRow,
  toggleRows,
} from "./statementRows.ts";
import { asTheyStand, generateStatement, statementVouchers } from "./store.ts";

// A statement names its first and last day, which all time has not.
const periods = Object.entries(periodLabels)
  .filter(([key]) => key !== "all-time")
  .map(([key, label]) => ({ value: key as PeriodKey, label }));

/**
 * The values go into the query's filter as they are. "All" is capitalised here and lower case
 * among the types below, so the two are not interchangeable.
 */
const statuses = [
  { value: "All", label: "All" },
  { value: "Unpaid", label: "Unpaid" },
] as const;

/**
 * The chosen value is also sent with the statement request as its `type`, besides filtering the
 * list.
 */
const types = [
  { value: "sales_invoice", label: "Sales Invoice" },
  { value: "all", label: "All" },
] as const;

// Sales invoices alone would leave out what is older, and what was paid on account.
const initialChoice: StatementChoice = { paidFilter: "Unpaid", voucherType: "all" };

/**
 * These columns need nothing from the component and can be shared by all renders. The voucher
 * number column depends on the selection and is put before them there.
 */
const entryColumns = [
  dateColumn<StatementVoucherRow>("Date", (row) => row.voucher_date),
  textColumn<StatementVoucherRow>("Status", (row) => row.status, {
    cell: (row) => <PaymentStatusBadge status={row.status} />,
  }),
  moneyColumn<StatementVoucherRow>("Amount", (row) => row.amount),
];

/**
 * The select can hand over null when its current option is clicked again, and that is ignored so
 * that a period stays chosen. With the custom period, each day limits the other: a start of 10
 * March keeps the end from being picked before it. Each date field spreads the current custom
 * range, so that setting one day keeps the other.
 */
function PeriodFields({ period, lacksLaterMoney }: { period: Period; lacksLaterMoney?: boolean }) {
  const { custom, setCustom } = period;
  return (
    <>
      <Select
        label={translate("Date Range")}
        maxDropdownHeight={320}
        data={translateOptions(periods)}
        value={period.key}
        onChange={(key) => key && period.choose(key)}
        {...advice(
          lacksLaterMoney && translate("Later payments on account are missing here. This Month counts them."),
          2,
        )}
      />
      {period.key === "custom" && (
        <>
          <DateField
            label={translate("From Date")}
            maxDate={custom.endDate ?? undefined}
            value={custom.startDate ?? null}
            onChange={(startDate) => setCustom({ ...custom, startDate })}
          />
          <DateField
            label={translate("To Date")}
            minDate={custom.startDate ?? undefined}
            value={custom.endDate ?? null}
            onChange={(endDate) => setCustom({ ...custom, endDate })}
          />
        </>
      )}
    </>
  );
}

/**
 * The query here carries the bare rows. The page's own query holds them inside an object, and the
 * page unpacks them before passing it on.
 */
interface EntryListProps {
  query: Query<StatementVoucherRow[]>;
  selection: Selection;
  onToggle(rows: readonly StatementVoucherRow[]): void;
}

/**
 * Shows the vouchers with a checkbox each and one for all. It keeps no selection of its own: a
 * tick, a click on a row and Select All each report rows through `onToggle`, and the new selection
 * comes back as a prop.
 */
function EntryList({ query, selection, onToggle }: EntryListProps) {
  // The fallback to an empty list matters for Select All, which is hidden without rows; `every` is
  // true for an empty list and would show it ticked.
  const rows = query.data ?? [];
  // Ticks are looked up by key and not by object, so they still hold when a refresh brings new row
  // objects.
  const isTicked = (row: StatementVoucherRow) => selection.has(keyOf(row));
  const number: Column<StatementVoucherRow> = {
    header: "Voucher Number",
    // The checkbox stops its click from reaching the row. Otherwise the row's own click handler
    // would toggle the same voucher again and undo the tick. An opening balance shows a text in
    // place of its number.
    cell: (row) => (
      <Group gap="sm" wrap="nowrap">
        <Checkbox
          aria-label={row.no}
          checked={isTicked(row)}
          onClick={(event) => event.stopPropagation()}
          onChange={() => onToggle([row])}
        />
        {row.type === "opening_balance" ? translate("Brought forward") : row.no}
      </Group>
    ),
  };
  // The columns are put together on each render because the checkboxes must read the current
  // selection.
  const table = useTable(query.data, [number, ...entryColumns]);
  return (
    <>
      {rows.length > 0 && (
        <Checkbox
          px="sm"
          label={`${translate("Select All")} (${rows.length})`}
          checked={rows.every(isTicked)}
          onChange={() => onToggle(rows)}
        />
      )}
      <DataTable
        label="Vouchers"
        table={table}
        query={query}
        empty="No vouchers found"
        onRowClick={(row) => onToggle([row])}
        pageSize={100}
        fill
      />
    </>
  );
}

export default function GenerateStatementPage() {
  const dispatch = useAppDispatch();
  const navigate = useNavigateFromHere();
  const { busy, run } = useBusy();
  // Used on this page only for its refresh, so that the refresh button reloads the parties along
  // with the vouchers.
  const parties = useQuery(partyChoices);
  const period = usePeriod();
  const [party, setParty] = useState<PartyChoice | null>(null);
  // Counts the resets and serves as the picker's key, so that each reset mounts a new picker. Only
  // the first one, at 0, takes the focus by itself.
  const [resets, setResets] = useState(0);
  const [choice, setChoice] = useState(initialChoice);
  // Holds the ticked rows by key, apart from the loaded rows, and so outlives a change of status,
  // type or period.
  const [selection, setSelection] = useState<Selection>(new Map());
  // Without a party, or while the period is incomplete, as a custom one can be, the query is told
  // to skip.
  const filter = party && period.isComplete ? { partyId: party.id, ...choice, ...period.bounds } : skip;
  const query = useQuery(statementVouchers, filter);
  // Undefined as long as the query has no data, which keeps the Generate button disabled even when
  // something is still selected.
  const rows = query.data?.rows;

  // Worked out anew on each render from the ticks, the loaded rows and the period, and not kept as
  // state, so the count, the total and the button cannot drift apart.
  const selected = chosenRows(selection, rows ?? [], period.bounds);

  // The ticks belong to the vouchers of the party chosen before, so they go with it. This also
  // runs with null, when the party is cleared.
  function chooseParty(chosen: PartyChoice | null) {
    setParty(chosen);
    setSelection(new Map());
  }

  // Clears the party and with it the selection, then the filters and the period. Raising the
  // counter replaces the picker.
  function reset() {
    chooseParty(null);
    setResets(resets + 1);
    setChoice(initialChoice);
    period.reset();
  }

  // The party's id comes in as an argument because the button exists only with a party, which
  // spares a null check here.
  async function generate(partyId: number) {
    // Comes first, so that if it throws, no vouchers are read and no PDF is made.
    requireTakenTexts();
    const dateRange = { start: period.custom.startDate, end: period.custom.endDate };
    // The chosen rows are not sent straight from the screen: `asTheyStand` is awaited with the
    // party and the period, and its result goes into the request. If it fails, nothing is
    // dispatched.
    const request = {
      selectedVouchers: await asTheyStand(selected, partyId, period.bounds),
      partyId,
      selectorDate: period.key,
      dateRange,
      type: choice.voucherType,
    };
    // `unwrap` turns a failed action into a rejection, so the preview is opened only once there is
    // a result. The address travels in the route's state and not in its path.
    const pdfUrl = await dispatch(generateStatement(request)).unwrap();
    await navigate("/voucher/statement_preview", { state: { pdfUrl } });
  }

  // The button appears only with a party and at least one chosen row. It is disabled during a run,
  // which keeps a second click from starting another statement.
  const actions = (
    <>
      <ResetButton label="Reset" onClick={reset} />
      {party && selected.length > 0 && (
        <Button disabled={busy || !rows} onClick={() => run(() => generate(party.id))}>
          {busy ? translate("Generating...") : `${translate("Generate")} (${selected.length})`}
        </Button>
      )}
    </>
  );

  return (
    <Page
      title="Generate Statement"
      beside={<RefreshButton onClick={() => Promise.all([parties.refresh(), query.refresh()])} />}
      actions={actions}
    >
      <OfflineOverlay>
        <Group align="stretch" wrap="nowrap" flex={1} mih={0}>
          <Paper withBorder p="md" w={280} flex="none" style={{ overflowY: "auto" }}>
            <Stack gap="sm">
              <PartyPicker
                // A new field, since a name that was refused stays in the old one.
                key={resets}
                label={translate("Party")}
                placeholder={translate("Select Party")}
                autoFocus={resets === 0}
                dropdownWidth={360}
                value={party}
                onChange={chooseParty}
              />
              <PeriodFields period={period} lacksLaterMoney={query.data?.lacksLaterMoney} />
              <Select
                label={translate("Status")}
                data={translateOptions(statuses)}
                value={choice.paidFilter}
                onChange={(paidFilter) => paidFilter && setChoice({ ...choice, paidFilter })}
              />
              <Select
                label={translate("Type")}
                data={translateOptions(types)}
                value={choice.voucherType}
                onChange={(voucherType) => voucherType && setChoice({ ...choice, voucherType })}
              />
              {selected.length > 0 && (
                <Group justify="space-between" fw={600} mt="xs">
                  <span>{`${translate("Selected: ")}${selected.length}`}</span>
                  <span>
                    {translate("Total: ")}
                    <PriceText fixed price={sumMoney(selected.map(dueOf))} />
                  </span>
                </Group>
              )}
            </Stack>
          </Paper>
          <Stack gap="sm" flex={1} miw={0}>
            {party ? (
              <>
                <Group justify="space-between" px="sm">
                  <Text fw={600}>{`${translate("Party: ")}${party.name}`}</Text>
                  <Text c="dimmed">{translate(periodLabels[period.key])}</Text>
                </Group>
                <EntryList
                  query={{ ...query, data: rows }}
                  selection={selection}
                  onToggle={(rows) => setSelection(toggleRows(selection, rows))}
                />
              </>
            ) : (
              <EmptyState message="Please select a party to view vouchers" />
            )}
          </Stack>
        </Group>
      </OfflineOverlay>
    </Page>
  );
}
