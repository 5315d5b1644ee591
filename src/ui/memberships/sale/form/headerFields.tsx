/*
 * Draws the fields at the top of the sale form, for the party, the trainer, the package and the
 * start date. Each reads the sale from the `SaleEditor` it is given and answers an entry with a
 * function from the held sale to the next one, so the fields keep no copy of the sale. A choice
 * moves the focus along `way`, and `useWayBack` walks the same list backwards. Once the sale is
 * stored, its party and package turn into plain text.
 */
import { Text } from "@mantine/core";
import { useWindowEvent } from "@mantine/hooks";
import { type ReactNode, useMemo, useState } from "react";
import { earliestStart } from "#shared/memberships/cycles.ts";
import { today } from "#shared/time/dates.ts";
import { type MembershipPackage, membershipPackages } from "#ui/catalogue/index.ts";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { Picker, type PickerKind } from "#ui/core/kit/fields/Picker.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { chordOf } from "#ui/core/kit/page/chords.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { PartyBalance, PartyPicker, usePartyField } from "#ui/parties/index.ts";
import { staffKind, useTrainersWith } from "#ui/staff/index.ts";
import { focusField, itemField, LinkButton, PARTY_FIELD } from "#ui/vouchers/index.ts";
import { useMembers } from "../../members/store.ts";
import { itemsOf } from "../../packages/itemKinds.ts";
import { openPackageDialog } from "../../packages/PackageDialog.tsx";
import { applyRules, setPackage } from "../lines.ts";
import { memberOf, setParty, trainerOf } from "../people.ts";
import { Field, FixedField } from "./Field.tsx";
import type { SaleEditor } from "./useSaleEditor.ts";

// Enter takes this way through the form: party, package, start date, plan.
const PACKAGE_FIELD = "package-typeahead";
const START_FIELD = "start-date";
const way = [PARTY_FIELD, PACKAGE_FIELD, START_FIELD, itemField(1)];

/** Shift+Tab goes back the same way. */
export function useWayBack(): void {
  useWindowEvent("keydown", (event) => {
    // An element outside the way has index -1 and so reads `way[-2]`, and the first field reads
    // `way[-1]`. Both are undefined, which leaves the key to the browser.
    const before = way[way.indexOf(document.activeElement?.id ?? "") - 1];
    // The field before may not be on the page: a stored sale shows its package as text without
    // this id, so Shift+Tab from the start date then moves as usual.
    if (chordOf(event) !== "Shift+Tab" || !before || !document.getElementById(before)) return;
    // Otherwise the browser would move the focus as well.
    event.preventDefault();
    focusField(before);
  });
}

interface FieldProps {
  editor: SaleEditor;
  error?: ReactNode;
}

export function PartyField({ editor: { sale, change }, error }: FieldProps) {
  const { party, stored } = sale;
  const { pickerProps, edit } = usePartyField({
    type: "customer",
    // `setParty` also sets the place of supply and works the lines out again, so a plain merge of
    // the party would leave their tax behind.
    onChange: (chosen) => change((held, rules) => setParty(held, chosen, rules)),
    moveOn: () => focusField(PACKAGE_FIELD),
  });
  // This return has to stay below `usePartyField`, since React needs the same hooks in each
  // render.
  if (stored) return <FixedField title="Party" text={party?.name} />;
  const controls = party && (
    <>
      <Text size="xs">
        <PartyBalance party={party} />
      </Text>
      <LinkButton label="Edit" onClick={() => edit(party.id)} />
    </>
  );
  return (
    <Field title="Party" isRequired controls={controls}>
      <PartyPicker
        id={PARTY_FIELD}
        aria-label={translate("Party")}
        customersOnly
        clearable
        autoFocus
        value={party}
        error={error || undefined}
        {...pickerProps}
      />
    </Field>
  );
}

export function TrainerField({ editor: { sale, set } }: FieldProps) {
  const { data: members } = useMembers();
  const { member, party, group } = sale;
  // Until the members have loaded, the empty list lets `memberOf` find just a member that was
  // chosen outright, not one who matches the party by name and phone number.
  const holder = useMemo(() => memberOf({ member, party, group }, members ?? []), [member, party, group, members]);
  const id = trainerOf(sale, holder);
  const trainers = useTrainersWith(id);
  // A trainer whom no list names is still the member's, and shows by number.
  const trainer = id ? (trainers.find((user) => user.zentrova_id === id) ?? { zentrova_id: id, name: `#${id}` }) : null;
  return (
    <Field title="assignTrainerOptional">
      <Picker
        aria-label={translate("assignTrainerOptional")}
        placeholder={translate("Search and assign trainer")}
        clearable
        disabled={group !== null}
        kind={staffKind}
        options={trainers}
        value={trainer}
        onChange={(chosen) => {
          // Clearing stores null, not undefined. `trainerOf` reads undefined as "take the member's
          // own trainer", so a member with trainer 4 would get 4 back at once.
          set({ trainer_id: chosen?.zentrova_id ?? null });
          if (chosen) focusField(PACKAGE_FIELD);
        }}
      />
    </Field>
  );
}

/** A package or one of its items, by its name and code. */
export const packageKind: PickerKind<{ name: string; code?: string | null }> = {
  labelOf: ({ name }) => name,
  keywordsOf: ({ name, code }) => [name, code],
  renderOption: ({ name, code }) => (
    <>
      <Text inherit truncate fw={500}>
        {name}
      </Text>
      {code && (
        <Text size="xs" opacity={0.7}>
          {translate("Code")}: {code}
        </Text>
      )}
    </>
  ),
};

export function PackageField({ editor: { sale, change }, error }: FieldProps) {
  const query = useQuery(membershipPackages);
  const current = query.data?.find(({ id }) => id === sale.product_id);

  function choose(chosen: MembershipPackage | null) {
    // Refused before `change` runs, so the sale keeps its former package and cart. Clearing passes
    // null and skips this check.
    if (chosen && itemsOf(chosen, "plan").length === 0) return notify.error("Please create a plan for this Package");
    // Another package empties the cart but for one plan row. The same one again returns the held
    // sale as it is.
    change((held) => setPackage(held, chosen?.id ?? null));
    if (chosen) focusField(START_FIELD);
  }

  if (sale.stored) return <FixedField title="Package" text={current?.name} />;
  return (
    <Field title="Select Package" isRequired>
      <Picker<MembershipPackage>
        id={PACKAGE_FIELD}
        aria-label={translate("Select Package")}
        placeholder={translate("Search by Name")}
        clearable
        kind={packageKind}
        options={query.data ?? (query.error ? [] : undefined)}
        value={current}
        onChange={choose}
        action={{ label: () => !sale.product_id && translate("addPackage"), run: () => void openPackageDialog() }}
        error={error || (query.error && translate(query.error))}
      />
    </Field>
  );
}

/**
 * Days before today, or before `earliestStart()` for a new sale, are excluded. The day the sale
 * had when the field was first drawn stays open to choose.
 */
export function StartDateField({ editor: { sale, change }, error }: FieldProps) {
  // A membership that has already begun keeps its day.
  const [storedDay] = useState(sale.start_date);
  const [draws, setDraws] = useState(0);
  // The day decides which price lists hold, so lines that follow them need a new discount. A plan
  // with 10% in a list that ends on the 28th may fall to an undated list's 5% on the 29th.
  const setDay = (start_date: string | null) => change((held, rules) => applyRules({ ...held, start_date }, rules));

  function chooseToday() {
    setDay(today());
    setDraws(draws + 1);
  }

  return (
    <Field title="Start Date" isRequired controls={<LinkButton label="Today" onClick={chooseToday} />}>
      <DateField
        // "Today" makes the field anew. It would otherwise keep a refused text where today was its value already.
        key={draws}
        id={START_FIELD}
        aria-label={translate("Start Date")}
        placeholder={translate("Select Date")}
        excludeDate={(day) => day < (sale.stored ? today() : earliestStart()) && day !== storedDay}
        value={sale.start_date}
        error={error}
        onChange={setDay}
        onKeyDown={({ key, currentTarget }) => {
          if (key !== "Enter") return;
          // Enter on an empty field means today. A text that was typed but not taken as a date is
          // left standing, since `currentTarget.value` is not empty then.
          if (!sale.start_date && !currentTarget.value) setDay(today());
          focusField(itemField(1));
        }}
      />
    </Field>
  );
}
