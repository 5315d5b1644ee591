/*
 * Takes the first three choices of a booking: party, day and block. The values come from the
 * form's draft and go back through change, mostly as patches built by choose. Focus is led along
 * as well, from the party to the day or straight to the block.
 */
import { Paper, Select, SimpleGrid, Text } from "@mantine/core";
import { useHotkeys } from "@mantine/hooks";
import { useRef } from "react";
import { formatDate, today } from "#shared/time/dates.ts";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { selectMayAccess } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { PartyPicker, usePartyField } from "#ui/parties/index.ts";
import { choose } from "./draft.ts";
import type { BookingForm } from "./useBookingForm.ts";

/** For whom, on which day and where. */
export function ChoiceFields({ form: { draft, chosenDay, change, blocks } }: { form: BookingForm }) {
  const { party } = draft;
  const search = useRef<HTMLInputElement>(null);
  // Matches the key by its place on the keyboard, whatever the layout. Mantine ignores hotkeys
  // typed into inputs by default, so a capital Y in a field stays a letter.
  useHotkeys([["shift+Y", () => search.current?.focus(), { usePhysicalKeys: true }]]);

  const [dateField, blockSelect] = [useRef<HTMLInputElement>(null), useRef<HTMLInputElement>(null)];
  // The same id replaces just the party record, while another id goes through choose.party.
  // Clearing a field that is already empty compares undefined with undefined and so counts as the
  // same party.
  const { pickerProps } = usePartyField({
    type: "customer",
    // The party that is chosen already may have been changed since.
    onChange: (chosen) => change(chosen?.id === party?.id ? { party: chosen } : choose.party(chosen)),
    // Today's date is there from the start, and would be booked by whoever goes past it.
    moveOn: () => (chosenDay ? blockSelect : dateField).current?.focus(),
  });

  // Anybody may book, but the server takes a new party only from those who trade.
  const mayAccess = useAppSelector(selectMayAccess);
  // One of the three rights is enough. Without any, the action is set to undefined after the
  // spread of pickerProps, and it must stay after it to win.
  const mayAddParty = (["voucher", "parties", "subscription"] as const).some((right) => mayAccess({ right }));

  // A party without created_at shows no facts at all, not even its phone number. The line below
  // the picker has a fixed height, so the card does not jump when they appear.
  const facts =
    party?.created_at &&
    `${translate("PHONE")} : ${party.phone_number || "--"} · ${translate("SINCE")} : ${formatDate(party.created_at, "DD/MM/YYYY")}`;
  return (
    <Paper withBorder p="md" flex="none">
      <SimpleGrid cols={3} spacing="md">
        <div>
          <PartyPicker
            ref={search}
            label={translate("PARTY")}
            autoFocus
            clearable
            value={party}
            {...pickerProps}
            action={mayAddParty ? pickerProps.action : undefined}
          />
          <Text size="xs" c="dimmed" mt={4} h={17}>
            {facts}
          </Text>
        </div>
        <DateField
          ref={dateField}
          label={translate("RESERVATION DATE")}
          placeholder={translate("Select Date")}
          minDate={today()}
          value={chosenDay}
          usual={draft.day}
          onChange={(day) => day !== draft.day && change(choose.day(day))}
        />
        <Select
          ref={blockSelect}
          label={translate("BLOCK")}
          placeholder={translate("Select Block")}
          clearable
          data={blocks?.map(({ id, name }) => ({ value: id, label: name })) ?? []}
          value={draft.blockId}
          onChange={(id) => change(choose.block(id))}
        />
      </SimpleGrid>
    </Paper>
  );
}
