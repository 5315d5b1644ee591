import { Group, Text } from "@mantine/core";
import { useDebouncedState } from "@mantine/hooks";
import { useMemo, useState } from "react";
import { useNavigate } from "react-router";
import type { LightVoucher, VoucherGraph } from "#shared/records/index.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { MOST_SHOWN, SideList, type SideListKind } from "#ui/core/kit/page/SideList.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { createPath, isCombined, type ListType, layoutViewPath, typesOf } from "../families.ts";
import { sideListVouchers } from "../list/store.ts";
import { openTypePicker } from "./typePickers.tsx";

type Entry = Pick<LightVoucher, "id" | "voucher_number" | "party" | "grand_total" | "line_count">;

/** A search may read every voucher, so keys in quick succession start only one. */
const TYPING_MS = 60;

const entryKind = (list: ListType): SideListKind<Entry> => ({
  nameOf: ({ voucher_number }) => `#${voucher_number || "-"}`,
  asideOf: ({ line_count }) => `${line_count || "-"} ${translate("item")}`,
  pathOf: ({ id }) => layoutViewPath(list, id),
});

const describe = ({ party, grand_total }: Entry) => (
  <Group component="span" justify="space-between" gap="xs" wrap="nowrap">
    <Text span inherit truncate>
      {party || "-"}
    </Text>
    {grand_total ? <PriceText price={grand_total} /> : "-"}
  </Group>
);

/** The voucher on show stands in the list even when it is not among the newest. */
function withCurrent(rows: Entry[], current: VoucherGraph | undefined): Entry[] {
  if (!current || rows.some(({ id }) => id === current.id)) return rows;
  return [{ ...current, party: current.party?.name ?? null, line_count: current.items.length }, ...rows];
}

interface VoucherSideListProps {
  list: ListType;
  currentId: number;
  current: VoucherGraph | undefined;
}

/** The newest vouchers of a list, or the newest of all those that a search finds. */
export function VoucherSideList({ list, currentId, current }: VoucherSideListProps) {
  const navigate = useNavigate();
  const kind = useMemo(() => entryKind(list), [list]);
  const [search, setSearch] = useDebouncedState("", TYPING_MS);
  const page = { offset: 0, limit: MOST_SHOWN };
  const { data, error } = useQuery(sideListVouchers, { types: typesOf(list), search, page });

  // The last matches stay until the next arrive, or the list would blink at every key.
  const [rows, setRows] = useState(data);
  if (data && data !== rows) setRows(data);

  return (
    <SideList
      label="Transactions"
      kind={kind}
      rows={error ? [] : rows && withCurrent(rows, search ? undefined : current)}
      currentId={currentId}
      describe={describe}
      empty={error}
      onSearch={(text) => setSearch(text.trim())}
      onCreate={() => (isCombined(list) ? openTypePicker(list) : navigate(createPath(list)))}
    />
  );
}
