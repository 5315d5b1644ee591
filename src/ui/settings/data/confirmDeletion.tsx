/*
 * Asks the user to confirm that the sample data may go, and resolves with their answer. The usage
 * figures are fetched before the dialog opens; kinds with nothing entered are dropped, and the
 * others are listed with their count and total price. The function itself only asks, so the caller
 * has to act on the answer.
 */
import { List, Stack, Text } from "@mantine/core";
import { api, dataOf } from "#ui/core/bridge.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";

const kinds = [
  { key: "bills", label: "Bills" },
  { key: "memberships", label: "Memberships" },
  { key: "bookings", label: "Bookings" },
  { key: "payments", label: "Payments" },
] as const;

/** Names what the business has entered itself with sample records, since it goes with them. */
export async function confirmDeletion(): Promise<boolean> {
  // If this rejects, the dialog never opens, so nobody confirms without these figures.
  const use = await dataOf(api.getSampleDataUse());
  // With 2 bills and 0 of the other kinds, only the Bills line is left. With 0 of each, the whole
  // warning drops out of the message.
  const entered = kinds.filter(({ key }) => use[key].count > 0);
  return confirm({
    title: "Delete Sample Data",
    message: (
      <Stack gap="xs">
        <Text>{translate("All sample data will be deleted for good. What you have edited stays.")}</Text>
        {entered.length > 0 && (
          <>
            <Text>{translate("These entries of yours name sample customers or items, and will be deleted too:")}</Text>
            <List>
              {entered.map(({ key, label }) => (
                <List.Item key={key}>
                  {translate(label)}: {use[key].count} (<PriceText price={use[key].total} />)
                </List.Item>
              ))}
            </List>
            <Text>{translate("To keep them, first change each such customer and item once, and save.")}</Text>
          </>
        )}
      </Stack>
    ),
    confirmLabel: "Yes, Delete",
    cancelLabel: "No, Cancel",
    danger: true,
  });
}
