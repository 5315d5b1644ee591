/*
 * Draws the voucher's number and date and, for families that have one, the due date both as a
 * count of days and as a day. The count is not stored: each render derives it from the two dates,
 * and both due fields write through the same chooseDueDay. A changed voucher date therefore shows
 * in the count at once.
 */
import { SimpleGrid, Stack, Text } from "@mantine/core";
import { addDays, daysBetween, localDay } from "#shared/time/dates.ts";
import { useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translate } from "#ui/i18n/index.ts";
import { familyOf } from "../../families.ts";
import { setDueDay, setVoucherDay } from "../../sale/header.ts";
import { BlockHeading } from "../parts.tsx";
import type { BillEditor } from "../useBillEditor.ts";
import { NumberField } from "./NumberField.tsx";

/**
 * Bounds the typed count only; a day picked under DUE DATE is not held to it.
 */
const MOST_DUE_DAYS = 9999;

/**
 * An emptied date field is not passed on, so the bill keeps the day it had.
 */
function DayField({
  title,
  ...field
}: {
  title: string;
  value: string;
  /**
   * The day that counts while value is empty.
   */
  usual: string;
  minDate?: string;
  onChange(day: string): void;
}) {
  return (
    <Stack gap={2}>
      <BlockHeading title={title} />
      <DateField
        {...field}
        aria-label={translate(title)}
        placeholder={translate("Select Date")}
        onChange={(day) => day && field.onChange(day)}
      />
    </Stack>
  );
}

export function NumberDateBlock({ editor }: { editor: BillEditor }) {
  const { bill, change, set } = editor;
  // A bill whose day nobody has chosen is dated when it is saved, which may be after midnight.
  const today = useToday();
  // Stays empty until a day is chosen, and the field shows it so; the reckoning below uses the
  // fallback to today.
  const chosenDay = localDay(bill.voucher_date);
  const day = chosenDay || today;
  const chosenDueDay = localDay(bill.due_date);
  const dueDay = chosenDueDay || day;
  // A day before the voucher's own is dropped and the bill stays as it is. Comparing texts gives
  // calendar order only while days are written year first and padded, as in "2024-03-09" before
  // "2024-03-10".
  const chooseDueDay = (chosen: string) => chosen >= day && change((held) => setDueDay(held, chosen));

  // With a voucher day of 2024-03-01 and a due day of 2024-03-31 the count is 30, and typing 15
  // sets 2024-03-16. A due day before the voucher's counts as 0, which shows as an empty field
  // with its placeholder.
  return (
    <SimpleGrid cols={2} spacing="sm" verticalSpacing="xs" style={{ alignContent: "start" }}>
      <NumberField
        title="VOUCHER NO."
        value={bill.voucher_number}
        onChange={(voucher_number) => set({ voucher_number })}
      />
      <DayField
        title="VOUCHER DATE"
        value={chosenDay}
        usual={today}
        onChange={(chosen) => change((held, rules) => setVoucherDay(held, chosen, rules))}
      />
      {familyOf(bill.type).hasDueDate && (
        <>
          <Stack gap={2}>
            <BlockHeading title="DUE IN" />
            <FigureInput
              aria-label={translate("DUE IN")}
              placeholder="0"
              rightSection={<Text c="dimmed">{translate("days")}</Text>}
              rightSectionWidth={48}
              decimals={0}
              max={MOST_DUE_DAYS}
              value={Math.max(daysBetween(day, dueDay), 0) || ""}
              onChange={(days) => chooseDueDay(addDays(day, Number(days)))}
            />
          </Stack>
          <DayField title="DUE DATE" value={chosenDueDay} usual={day} minDate={day} onChange={chooseDueDay} />
        </>
      )}
    </SimpleGrid>
  );
}
