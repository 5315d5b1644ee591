/*
 * Shows the notes and the closing figures of a sale. The amounts are taken from the editor's
 * totals and not added up here, while the notes and the rounding are the two things that can be
 * changed, both through the editor's set.
 */
import { Box, Checkbox, Divider, Group, Paper, Stack, Text, Textarea } from "@mantine/core";
import { toFixed2 } from "#shared/values/money.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import { FigureRow } from "#ui/vouchers/index.ts";
import type { SaleEditor } from "./useSaleEditor.ts";

export function SaleFooter({ editor: { sale, totals, set } }: { editor: SaleEditor }) {
  const { group } = sale;
  // The group discount is turned negative only for display: 150 stands as -150, next to its
  // percentage.
  const { roundoff, group_membership_discount, grand_total } = totals.columns;
  // Rounding can't be switched on a sold membership, but its amount still shows if it is on. The
  // rows for a group depend on there being a group, not on its size: one without members yet shows
  // a count of 0.
  return (
    <Box display="grid" style={{ gridTemplateColumns: "minmax(0, 1fr) 420px", gap: 10 }}>
      <Paper withBorder px="md" py="sm">
        <Textarea
          label={translate("Notes")}
          placeholder={translate("Please Enter Your Note.")}
          rows={3}
          value={sale.notes}
          onChange={(event) => set({ notes: event.currentTarget.value })}
        />
      </Paper>
      <Paper withBorder px="md" py="sm">
        <Stack gap="xs">
          <Group justify="space-between" fz="sm">
            <Checkbox
              label={translate("Round Off")}
              disabled={Boolean(sale.stored)}
              checked={sale.isRoundedOff}
              onChange={() => set({ isRoundedOff: !sale.isRoundedOff })}
            />
            {sale.isRoundedOff && <PriceText fixed price={roundoff} />}
          </Group>
          {group && (
            <>
              <FigureRow label="Subtotal (per member):" amount={totals.perMember} />
              <Group justify="space-between">
                <Text>{translate("Members:")}</Text>
                <Text>{group.length}</Text>
              </Group>
            </>
          )}
          <FigureRow label="Subtotal:" amount={totals.subtotal} />
          {group && (
            <FigureRow label="Group Discount" amount={-group_membership_discount}>
              <Text ml={-6}>({toFixed2(totals.groupPercent)}%):</Text>
            </FigureRow>
          )}
          <Divider />
          <FigureRow isMain label="Balance:" amount={grand_total} color="brand" />
        </Stack>
      </Paper>
    </Box>
  );
}
