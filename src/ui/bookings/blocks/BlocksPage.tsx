/*
 * Lists the blocks on the left and shows the selected one on the right, with tabs for its slots,
 * seat layout, maintenance and price rules. The page component owns the selection as an id and
 * looks the block up in the query data on each render, so both sides draw the same record. The
 * list keeps its own search text and reports clicks and newly created blocks upwards by id. The
 * dialogs get the full list and not the searched one, because names must differ from hidden blocks
 * too.
 */
import { Badge, Group, NavLink, Paper, Stack, Text, Title } from "@mantine/core";
import { IconArmchair, IconClockPlus, IconPencil } from "@tabler/icons-react";
import { useState } from "react";
import type { Block } from "#shared/records/bookings.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { CreateButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { DetailTabs } from "#ui/core/kit/page/tabs.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { BookingsPage } from "../BookingsPage.tsx";
import { MaintenanceTab } from "../maintenance/MaintenanceTab.tsx";
import { PriceRulesTab } from "../priceRules/PriceRulesTab.tsx";
import { SeatLayout } from "../seats/SeatLayout.tsx";
import { openGenerateSlotsDialog } from "../slots/GenerateSlotsDialog.tsx";
import { hasFreeTime } from "../slots/generation.ts";
import { SlotsTab } from "../slots/SlotsTab.tsx";
import { openBlockDialog } from "./BlockDialog.tsx";
import { seatTypes } from "./blockForm.ts";
import { blocks } from "./store.ts";

/**
 * Uses || so that an empty name gets the placeholder as well as a missing one.
 */
const nameOf = (block: Block) => block.name || translate("Untitled Block");

/**
 * Shared by the rows of the list and the heading of the pane, so a change here shows in both.
 */
function BlockFacts({ block }: { block: Block }) {
  return (
    <>
      <Text size="xs" c="dimmed" truncate>
        {block.description || translate("No description")}
      </Text>
      <Group gap="sm" mt={4}>
        <Badge color={block.block_seat_type === "fixed_seats" ? "green" : "orange"}>
          {labelOf(seatTypes, block.block_seat_type)}
        </Badge>
        <Text size="xs" c="dimmed">{`${block.block_slots.length} ${translate("Slots")}`}</Text>
      </Group>
    </>
  );
}

/**
 * Searching narrows only what is drawn here. The selected block may be filtered out of the list
 * and still stay open in the pane.
 */
function BlockList({ all, selected, onSelect }: { all: Block[]; selected?: Block; onSelect(id: number): void }) {
  const [search, setSearch] = useState("");
  // Search text and block texts pass through the same matchKey, so they are compared in the same
  // form. An empty key is contained in every text and therefore hides nothing.
  const wanted = matchKey(search);
  // A match in the name or the description is enough; the placeholder for an untitled block is not
  // searched. The sort changes its array in place, which is harmless to the query data because
  // filter has already made a new one. Comparing b with a puts the latest created_at first,
  // provided its text sorts in time order.
  const shown = all
    .filter(({ name, description }) => [name, description].some((text) => matchKey(text).includes(wanted)))
    .sort((a, b) => b.created_at.localeCompare(a.created_at));

  async function create() {
    // Gets every block, not just those shown, so a name hidden by the search still counts as
    // taken.
    const saved = await openBlockDialog({ blocks: all });
    // A cancelled dialog yields nothing and leaves the selection as it was.
    if (saved) onSelect(saved.id);
  }

  return (
    <Stack gap="sm" w={290} flex="none">
      <Group gap="xs" wrap="nowrap">
        <SearchInput placeholder="Search blocks" flex={1} value={search} onChange={setSearch} />
        <CreateButton label="Create" onClick={create} />
      </Group>
      <Paper withBorder component="nav" aria-label={translate("Blocks")} flex={1} style={{ overflow: "auto" }}>
        {shown.map((block) => (
          <NavLink
            key={block.id}
            component="button"
            active={block === selected}
            aria-current={block === selected}
            label={
              <Text fw={600} truncate>
                {nameOf(block)}
              </Text>
            }
            description={<BlockFacts block={block} />}
            style={{ borderBottom: "1px solid var(--line-color)" }}
            onClick={() => onSelect(block.id)}
          />
        ))}
        {shown.length === 0 && <EmptyState message="No blocks found. Please create a block." />}
      </Paper>
    </Stack>
  );
}

/**
 * Slots can be generated here as long as hasFreeTime finds room among the present ones, so the
 * button can stay after the first slots exist.
 */
function BlockPane({ block, all }: { block: Block; all: Block[] }) {
  // Blocks without seats keep the Seat Layout tab, with a message in place of the grid, so the set
  // of tabs is the same for both types.
  const seats =
    block.block_seat_type === "no_seats" ? (
      <EmptyState icon={IconArmchair} message="Seat layout is not available for No Seats blocks." />
    ) : (
      <SeatLayout block={block} />
    );
  return (
    <>
      <Group gap="sm" wrap="nowrap" align="flex-start">
        <div style={{ flex: 1, minWidth: 0 }}>
          <Title order={2} lineClamp={1}>
            {nameOf(block)}
          </Title>
          <BlockFacts block={block} />
        </div>
        {hasFreeTime(block.block_slots) && (
          <ToolButton label="Generate Slots" icon={IconClockPlus} onClick={() => void openGenerateSlotsDialog(block)} />
        )}
        <ToolButton label="Edit Block" icon={IconPencil} onClick={() => void openBlockDialog({ block, blocks: all })} />
      </Group>
      <DetailTabs
        tabs={[
          { key: "slots", title: "Slots", component: <SlotsTab block={block} /> },
          { key: "seats", title: "Seat Layout", component: seats },
          { key: "maintenance", title: "Maintenance", component: <MaintenanceTab block={block} /> },
          { key: "rules", title: "Price Rules", component: <PriceRulesTab block={block} /> },
        ]}
      />
    </>
  );
}

export default function BlocksPage() {
  const query = useQuery(blocks);
  // An id and not the block itself: a stored object would go stale once the query delivers new
  // data after an edit.
  const [selectedId, setSelectedId] = useState<number>();
  // Falls back to the first block in the order of the query, not of the sorted list, when nothing
  // is chosen yet or the chosen id is gone. With ids 4, 7 and 9 and a chosen 7 that gets deleted,
  // block 4 is shown. The list marks its active row by object identity, so this has to come from
  // the same data as the rows.
  const selected = query.data?.find(({ id }) => id === selectedId) ?? query.data?.[0];
  return (
    <BookingsPage title="Blocks">
      <Loaded query={query}>
        {(all) => (
          <Group gap="sm" wrap="nowrap" align="stretch" flex={1} mih={0}>
            <BlockList all={all} selected={selected} onSelect={setSelectedId} />
            <Paper withBorder component={Stack} gap="xs" p="md" flex={1} miw={0} display="flex">
              {selected ? (
                <BlockPane block={selected} all={all} />
              ) : (
                <EmptyState message="Select a block to view slots." />
              )}
            </Paper>
          </Group>
        )}
      </Loaded>
    </BookingsPage>
  );
}
