import { Group, NavLink, Paper, ScrollArea, Stack, Text } from "@mantine/core";
import { IconPlus } from "@tabler/icons-react";
import { type ReactNode, useMemo, useState } from "react";
import { Link } from "react-router";
import { translate } from "#ui/i18n/index.ts";
import { IconButton } from "../buttons.tsx";
import { findMatches, toSearchable } from "../fields/matching.ts";
import { SearchInput } from "../fields/SearchInput.tsx";
import { EmptyState } from "../states.tsx";

/** The rest of a long list is reached by searching. */
export const MOST_SHOWN = 60;

/** How a kind of record appears in a side list. Define it once, at module level. */
export interface SideListKind<Row> {
  nameOf(row: Row): string | null;
  /** A further text by which it is found. */
  keywordOf?(row: Row): string | null;
  /** Stands at the right of the name. */
  asideOf?(row: Row): string;
  pathOf(row: Row): string;
  /** Of the search field. */
  placeholder?: string;
}

interface SideListProps<Row> {
  label: string;
  kind: SideListKind<Row>;
  rows: readonly Row[] | undefined;
  currentId: number | undefined;
  /** The line under a record's name. */
  describe(row: Row): ReactNode;
  empty?: string;
  /** For records too many to hold: the owner searches, and gives the matches as `rows`. */
  onSearch?(text: string): void;
  onCreate(): unknown;
}

/** The searchable list beside a record's page, which leads to the others of its kind. */
export function SideList<Row extends { id: number }>(props: SideListProps<Row>) {
  const { label, kind, rows, currentId, describe, empty = "No Records Found.", onSearch, onCreate } = props;
  const [search, setSearch] = useState("");
  const entries = useMemo(
    () => rows?.map((row) => ({ row, ...toSearchable(kind.nameOf(row), kind.keywordOf?.(row)) })),
    [rows, kind],
  );
  const matches = findMatches(entries ?? [], onSearch ? "" : search, MOST_SHOWN).map(({ entry }) => entry.row);
  const current = rows?.find(({ id }) => id === currentId);
  const shown = current && !search && !matches.includes(current) ? [current, ...matches] : matches;

  function type(text: string) {
    setSearch(text);
    onSearch?.(text);
  }

  const headOf = (row: Row) => (
    <Group component="span" justify="space-between" gap="xs" wrap="nowrap">
      {kind.nameOf(row) || "-"}
      {kind.asideOf && (
        <Text span size="xs" c="dimmed" flex="none">
          {kind.asideOf(row)}
        </Text>
      )}
    </Group>
  );

  return (
    <Paper withBorder component="nav" aria-label={translate(label)} w={270} flex="none">
      <Stack gap={0} h="100%">
        <Group gap="xs" p="xs" wrap="nowrap">
          <SearchInput flex={1} placeholder={kind.placeholder ?? "Search by Name"} value={search} onChange={type} />
          <IconButton label="Create" icon={IconPlus} onClick={onCreate} />
        </Group>
        <ScrollArea flex={1} scrollbars="y">
          {shown.map((row) => (
            <NavLink
              key={row.id}
              component={Link}
              to={kind.pathOf(row)}
              active={row === current}
              label={headOf(row)}
              description={describe(row)}
            />
          ))}
          {rows && shown.length === 0 && <EmptyState message={empty} />}
        </ScrollArea>
      </Stack>
    </Paper>
  );
}
