/*
 * Draws a table's headings, filters, one page of rows, footers and pager. Sorts and the chosen
 * page live in the `table` that is passed in, and headings and pager change them through its
 * methods; only the page size is state of this component. The rows arrive as one full list and are
 * sliced here, so turning a page reads nothing. `query` serves only the loading and failed states.
 */
import { Alert, Group, Pagination, Paper, Select, Text, UnstyledButton } from "@mantine/core";
import { IconArrowDown, IconArrowUp } from "@tabler/icons-react";
import { type KeyboardEvent, useRef, useState } from "react";
import { formatAmount } from "#shared/values/money.ts";
import { translate } from "#ui/i18n/index.ts";
import type { Query } from "../../store/querySlice.ts";
import { EmptyState, FailedState, LoadingState } from "../states.tsx";
import type { Column } from "./columns.tsx";
import classes from "./DataTable.module.css";
import { FilterControl } from "./FilterControl.tsx";
import type { Table } from "./useTable.ts";

/**
 * A table whose own `pageSize` is not among these gets it added by the pager.
 */
const PAGE_SIZES = [10, 30, 50, 100];

interface DataTableProps<Row> {
  table: Table<Row>;
  /** The table's name for assistive technology. */
  label: string;
  /** The read behind the rows, for the loading and failed states. */
  query?: Omit<Query<unknown>, "data">;
  empty?: string;
  /**
   * When given, rows can also take the focus and be opened with Enter.
   */
  onRowClick?(row: Row): void;
  /** Marks the row that the user was sent here for. */
  isHighlighted?(row: Row): boolean;
  pageSize?: number;
  /** Takes the rest of the page's height and scrolls inside it, under fixed headings. */
  fill?: boolean;
}

function Heading<Row>({ table, column }: { table: Table<Row>; column: Column<Row> }) {
  // A column can be sorted if it has a `value`, unless it says otherwise, so one with only a
  // `cell` gets a plain heading.
  const { header, align, width, value, sortable = value !== undefined } = column;
  // Sorts are matched by header, which is also the React key of the cells, so headers must be
  // unique within a table.
  const sort = table.sorts.find((entry) => entry.header === header);
  const SortIcon = sort?.descending ? IconArrowDown : IconArrowUp;
  return (
    <th
      scope="col"
      data-align={align}
      style={{ width }}
      aria-sort={sort && (sort.descending ? "descending" : "ascending")}
    >
      {sortable ? (
        <UnstyledButton
          className={classes.sort}
          onClick={(event) => table.sortBy(header, event.shiftKey || event.ctrlKey || event.metaKey)}
        >
          {translate(header)}
          {sort && <SortIcon size={13} />}
        </UnstyledButton>
      ) : (
        translate(header)
      )}
    </th>
  );
}

function BodyRow<Row>({
  row,
  columns,
  highlighted,
  onClick,
}: {
  row: Row;
  columns: readonly Column<Row>[];
  highlighted?: boolean;
  onClick?(row: Row): void;
}) {
  // Without `onClick` this is undefined, and spreading it leaves the row out of the tab order.
  const opening = onClick && {
    tabIndex: 0,
    onClick: () => onClick(row),
    onKeyDown(event: KeyboardEvent) {
      // Keys pressed in a control inside a cell bubble up to the row. They are ignored, so Enter
      // on a button there does not open the row too.
      if (event.key !== "Enter" || event.target !== event.currentTarget) return;
      // The first field of a dialog that opens would take the key as its own.
      event.preventDefault();
      onClick(row);
    },
  };
  // `cell` takes precedence over `value`. A value of 0 is shown as 0, while other falsy ones, such
  // as null or an empty text, become a dash.
  return (
    <tr {...opening} aria-current={highlighted || undefined}>
      {columns.map(({ header, align, cell, value }) => (
        <td key={header} data-align={align}>
          {cell ? cell(row) : value?.(row) === 0 ? 0 : value?.(row) || "-"}
        </td>
      ))}
    </tr>
  );
}

interface PagerProps {
  total: number;
  page: number;
  size: number;
  onPage(page: number): void;
  onSize(size: number): void;
}

/**
 * With 23 rows, size 10 and page 3, the text reads 21 – 23 / 23 and there are three pages.
 */
function Pager({ total, page, size, onPage, onSize }: PagerProps) {
  return (
    <Group className={classes.pager} gap="sm">
      <Text size="xs" c="dimmed" mr="auto">
        {formatAmount((page - 1) * size + 1)} – {formatAmount(Math.min(total, page * size))} / {formatAmount(total)}
      </Text>
      <Select
        size="xs"
        w={72}
        aria-label={translate("Rows per page")}
        data={[...new Set([...PAGE_SIZES, size])].sort((a, b) => a - b)}
        value={size}
        onChange={(chosen) => chosen && onSize(chosen)}
      />
      <Pagination
        size="sm"
        total={Math.ceil(total / size)}
        value={page}
        onChange={onPage}
        getControlProps={(control) => ({
          "aria-label": control === "next" ? translate("Next") : translate("Previous"),
        })}
      />
    </Group>
  );
}

/**
 * The index counts within the drawn page. It keeps keys unique even where rows lack an `id` or
 * share one, and the `id` makes React build a new row when another record takes the same place.
 */
const keyOf = (row: unknown, index: number) => `${index}:${(row as { id?: unknown }).id}`;

/** The one table of every list and report. It draws a page of rows at a time, however many there are. */
export function DataTable<Row>(props: DataTableProps<Row>) {
  // `pageSize` only sets the size at first; a later change of the prop does not replace the size
  // in use.
  const { table, label, query, empty = "No Records Found.", onRowClick, isHighlighted, pageSize = 10, fill } = props;
  const { columns, rows, data } = table;
  const [size, setSize] = useState(pageSize);
  // Filtering or a larger size can leave the table's page past the end: with 12 rows at size 10,
  // page 5 is drawn as page 2. No rows at all give page 1.
  const page = Math.max(1, Math.min(table.page, Math.ceil(rows.length / size)));
  const error = query?.error;
  const scroller = useRef<HTMLDivElement>(null);

  // The scroller stays mounted between pages, so without this a new page would open as far down as
  // the last one was left.
  function turnTo(chosen: number) {
    table.setPage(chosen);
    scroller.current?.scrollTo({ top: 0 });
  }

  // Called only when there are no rows. Once there is data, a failed read still counts as empty
  // here, because the alert above the table already tells of the error.
  function stateWithoutRows() {
    if (data) return <EmptyState message={empty} />;
    if (error) return <FailedState message={error} onRetry={query?.refresh} />;
    return query?.loading ? <LoadingState /> : <EmptyState message={empty} />;
  }

  // Headings and filters stay when no row is left, so a filter that matches nothing can be
  // cleared. Footers receive all rows, not just the page. The pager compares with the smaller of
  // both sizes: after choosing 50 for 30 rows it remains, so that 10 can be chosen again.
  return (
    <Paper withBorder className={classes.frame} mod={{ fill }}>
      {error && data && (
        <Alert color="red" radius={0} py="xs" flex="none">
          {translate(error)}
        </Alert>
      )}
      <div className={classes.scroller} ref={scroller}>
        <table className={classes.table} aria-label={translate(label)} aria-busy={query?.loading}>
          <thead>
            <tr>
              {columns.map((column) => (
                <Heading key={column.header} table={table} column={column} />
              ))}
            </tr>
            {columns.some((column) => column.filter) && (
              <tr className={classes.filters}>
                {columns.map((column) => (
                  <td key={column.header}>
                    <FilterControl table={table} column={column} />
                  </td>
                ))}
              </tr>
            )}
          </thead>
          <tbody>
            {rows.slice((page - 1) * size, page * size).map((row, index) => (
              <BodyRow
                key={keyOf(row, index)}
                row={row}
                columns={columns}
                highlighted={isHighlighted?.(row)}
                onClick={onRowClick}
              />
            ))}
          </tbody>
          {rows.length > 0 && columns.some((column) => column.footer) && (
            <tfoot>
              <tr>
                {columns.map(({ header, align, footer }) => (
                  <td key={header} data-align={align}>
                    {footer?.(rows)}
                  </td>
                ))}
              </tr>
            </tfoot>
          )}
        </table>
        {rows.length === 0 && stateWithoutRows()}
      </div>
      {rows.length > Math.min(size, pageSize) && (
        <Pager total={rows.length} page={page} size={size} onPage={turnTo} onSize={setSize} />
      )}
    </Paper>
  );
}
