/*
 * Offers the two ways to fill a slot: picking seats, or taking the block as a whole or by the
 * person. The page shows one or the other depending on whether the block has seats. Both read
 * slots and prices from the quote and write their choice to the draft through change, after which
 * the figures come back in a new quote.
 */
import { Button, Group, Radio, Stack, Text } from "@mantine/core";
import { IconArmchair } from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import type { BookingPrice } from "#shared/bookings/pricing.ts";
import type { Block } from "#shared/records/bookings.ts";
import { BillFigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { useFormatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import { dayTypeLabel } from "../priceRules/ruleTypes.ts";
import { SeatNumbers } from "../seats/SeatNumbers.tsx";
import { slotTimesText } from "../slots/times.ts";
import { SeatPickerDialog } from "./SeatPickerDialog.tsx";
import type { BookingForm } from "./useBookingForm.ts";

/**
 * The block comes separately although the quote has one, because the quote's may be missing and
 * the page has already checked for it.
 */
interface PlacesProps {
  form: BookingForm;
  block: Block;
}

/**
 * Tells which day type set the price, for display after an amount.
 */
const ruleNote = ({ rule_type }: BookingPrice["lines"][number]) =>
  `(${dayTypeLabel(rule_type)} ${translate("price applied")})`;

/**
 * Translates the label itself, so callers pass the key, while children must arrive ready to show.
 * Long seat lists may break at any character rather than widen the row.
 */
function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Text style={{ overflowWrap: "anywhere" }}>
      <Text span inherit c="dimmed">{`${translate(label)} : `}</Text>
      {children}
    </Text>
  );
}

/** The seats of the chosen slot, and what they cost. */
export function SeatChoice({ form: { draft, change, quote }, block }: PlacesProps) {
  const format = useFormatPrice();
  // The dialog is mounted just while this is true, so each opening starts with fresh dialog state.
  const [isPicking, setPicking] = useState(false);
  const { seats } = quote;
  // A block with seats takes one slot at a time, so the first slot and first price line are the
  // ones that matter. Both are undefined until a slot is chosen, which also keeps the button
  // disabled.
  const [slot, line] = [quote.slots[0], quote.price.lines[0]];
  return (
    <Group justify="space-between" align="flex-end" wrap="nowrap">
      <Stack gap={2}>
        {slot && <Fact label="TIME">{slotTimesText(slot)}</Fact>}
        {slot && <Fact label="BLOCK">{block.name}</Fact>}
        {line && seats.length > 0 && (
          <>
            <Fact label="SEATS">
              <SeatNumbers seats={seats} />
            </Fact>
            <Fact label="AMOUNT x COUNT">{`${format(line.price)} X ${line.quantity} ${ruleNote(line)}`}</Fact>
          </>
        )}
      </Stack>
      <Button
        variant="light"
        flex="none"
        leftSection={<IconArmchair size={16} />}
        disabled={!slot}
        onClick={() => setPicking(true)}
      >
        {`${translate("Select Seats")} (${seats.length})`}
      </Button>
      {isPicking && slot && draft.day && (
        <SeatPickerDialog
          block={block}
          slot={slot}
          day={draft.day}
          seatIds={draft.seatIds}
          onChange={(seatIds) => change({ seatIds })}
          onClose={() => setPicking(false)}
        />
      )}
    </Group>
  );
}

/** For a block without seats: as a whole or per person, and what each chosen slot costs. */
export function BookingTypeChoice({ form: { draft, change, quote }, block }: PlacesProps) {
  const format = useFormatPrice();
  const { persons } = draft;
  // Null means the whole block and 0 means per person with no count yet. A test for a falsy value
  // would mix them up: choosing "Per Person" writes 0, and the radio would jump straight back.
  const isWhole = persons === null;
  return (
    <Stack gap={2}>
      <Group h={36}>
        <Radio
          name="bookingType"
          label={translate("Whole Block")}
          checked={isWhole}
          onChange={() => change({ persons: null })}
        />
        {Boolean(block.per_person_cost) && (
          <Radio
            name="bookingType"
            label={`${translate("Per Person")} (${format(block.per_person_cost)})`}
            checked={!isWhole}
            onChange={() => change({ persons: 0 })}
          />
        )}
        {!isWhole && (
          <BillFigureInput
            notation="count"
            w={110}
            autoFocus
            aria-label={translate("Persons")}
            placeholder={translate("Persons")}
            value={persons}
            onChange={(count) => change({ persons: count })}
          />
        )}
      </Group>
      {isWhole &&
        quote.price.lines.map((line, index) => {
          // Lines and slots are paired by position, so the quote must keep both in the same order.
          // A line without a slot is left out.
          const slot = quote.slots[index];
          return (
            slot && <Text key={slot.id}>{`${slotTimesText(slot)} : ${format(line.price)} ${ruleNote(line)}`}</Text>
          );
        })}
    </Stack>
  );
}
