/*
 * Lists the price rules of one block, with a button to add a rule and actions to switch, edit or
 * delete each one. The query is asked for the rules of this block, so its data goes to the table
 * unfiltered. Adding and editing open the price rule dialog, while switching and deleting call the
 * store's actions. The text above the table explains which rule wins when several match.
 */
import { Badge, Group, Text } from "@mantine/core";
import { IconToggleLeft, IconToggleRight } from "@tabler/icons-react";
import { useMemo } from "react";
import type { Block, PriceRule } from "#shared/records/bookings.ts";
import { CreateButton, IconButton } from "#ui/core/kit/buttons.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { actionsColumn, moneyColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { RowActions } from "../RowActions.tsx";
import { openPriceRuleDialog } from "./PriceRuleDialog.tsx";
import { dayTypeLabel, priorityMessage } from "./ruleTypes.ts";
import { blockPriceRules, deletePriceRule, togglePriceRule } from "./store.ts";

/**
 * A component of its own, because the toggle needs the dispatch hook and hooks cannot be called
 * from the plain column callbacks.
 */
function RuleActions({ block, rule }: { block: Block; rule: PriceRule }) {
  const dispatch = useAppDispatch();
  // A rule is addressed through its block, so both ids are needed by the toggle as well as by the
  // delete.
  const named = { blockId: block.id, id: rule.id };

  // Sends the opposite of the state on show. The row is not altered here: the button and badge
  // change when the rules are loaded again. If the action fails, unwrap throws and no success
  // notice appears.
  async function toggle() {
    await dispatch(togglePriceRule({ ...named, is_active: !rule.is_active })).unwrap();
    notify.success("Price Rule status updated successfully");
  }

  return (
    <>
      {rule.is_active ? (
        <IconButton label="Inactivate" icon={IconToggleRight} color="red" onClick={toggle} />
      ) : (
        <IconButton label="Activate" icon={IconToggleLeft} color="green" onClick={toggle} />
      )}
      <RowActions
        onEdit={() => openPriceRuleDialog({ block, rule })}
        action={() => deletePriceRule(named)}
        message="Price Rule deleted successfully"
      />
    </>
  );
}

/**
 * A rule with no slots, whether its list is empty or null, applies to the whole block and reads
 * "All slots"; otherwise the number of slots is shown, so [4, 7] gives 2. The block is passed on
 * to the row actions.
 */
const columnsFor = (block: Block) => [
  textColumn<PriceRule>("slots", (rule) => rule.slot_ids?.length || translate("All slots")),
  textColumn<PriceRule>("Rule Type", (rule) => dayTypeLabel(rule.rule_type)),
  moneyColumn<PriceRule>("Price", (rule) => rule.price),
  textColumn<PriceRule>("Status", (rule) => Number(rule.is_active), {
    // The column's own value is 1 or 0, while the cell shows a badge with words.
    cell: ({ is_active }) => (
      <Badge color={is_active ? "green" : "red"}>{is_active ? translate("Active") : translate("Inactive")}</Badge>
    ),
  }),
  actionsColumn<PriceRule>((rule) => <RuleActions block={block} rule={rule} />, "Actions"),
];

export function PriceRulesTab({ block }: { block: Block }) {
  // The block id is the argument of the query, so another block asks for its own rules.
  const query = useQuery(blockPriceRules, block.id);
  // Kept between renders so that the table gets the same column array until the block changes.
  const columns = useMemo(() => columnsFor(block), [block]);
  const table = useTable(query.data, columns);
  return (
    <>
      <Group gap="lg" wrap="nowrap">
        <Text size="xs" c="dimmed" flex={1}>
          {translate(priorityMessage)}
        </Text>
        <CreateButton label="Create Price Rule" onClick={() => openPriceRuleDialog({ block })} />
      </Group>
      <DataTable
        label="Price Rules"
        table={table}
        query={query}
        empty="No price rules found for this block."
        pageSize={30}
        fill
      />
    </>
  );
}
