/*
 * Draws the controls that narrow and order the notifications, while the filters themselves stay
 * with the parent. A control reads its value from `filters` and reports just the fields it changes
 * through `onChange`; the parent hands the new filters back down. The leave tabs also take the
 * entries, to put a count on each tab.
 */
import { Badge, Group, Select, Tabs } from "@mantine/core";
import type { NotificationHistoryEntry } from "#shared/notifications/history.ts";
import { ResetButton } from "#ui/core/kit/buttons.tsx";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { selectIsOwner } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import type { RootState } from "#ui/core/store/store.ts";
import { translate } from "#ui/i18n/index.ts";
import { dateFilters, entriesOfTab, type Filters, noFilters, notificationTypeFilters, tabs } from "./filters.ts";
import { shortCount } from "./UnreadBadge.tsx";

const orders = [
  { value: "newest", label: "Newest first" },
  { value: "oldest", label: "Oldest first" },
];

interface FilterProps {
  filters: Filters;
  /**
   * Fields left out of `changes` must keep their values, so the parent has to merge and not
   * replace.
   */
  onChange(changes: Partial<Filters>): void;
}

/**
 * The role name is compared in lower case, so "Admin" counts as "admin". A missing role turns into
 * an empty string, which is not in the list and gives false.
 */
const isNonOwnerAdminOrStaff = (state: RootState) =>
  !selectIsOwner(state) && ["admin", "staff"].includes(state.initInstall.role?.name.toLowerCase() ?? "");

/** Only those who ask for leave get answers to sort. */
export function LeaveTabs({ filters, onChange, entries }: FilterProps & { entries: NotificationHistoryEntry[] }) {
  if (!useAppSelector(isNonOwnerAdminOrStaff)) return null;
  // The badges count the entries as they are passed in, split by tab alone, so the type and date
  // filters do not change them as long as the parent passes the unfiltered list.
  return (
    <Tabs value={filters.tab} onChange={(tab) => tab && onChange({ tab })}>
      <Tabs.List aria-label={translate("Leave notification status")}>
        {tabs.map(({ value, label }) => (
          <Tabs.Tab
            key={value}
            value={value}
            rightSection={<Badge size="sm">{shortCount(entriesOfTab(entries, value).length)}</Badge>}
          >
            {translate(label)}
          </Tabs.Tab>
        ))}
      </Tabs.List>
    </Tabs>
  );
}

interface ChoiceProps {
  label: string;
  options: { value: string; label: string }[];
  value: string;
  onChange(value: string): void;
}

/**
 * Takes its label and options untranslated and translates both here. Mantine reports null when the
 * chosen option is picked again; the guard drops that, so a choice never becomes empty.
 */
function Choice({ label, options, value, onChange }: ChoiceProps) {
  return (
    <Select
      w={170}
      label={translate(label)}
      data={translateOptions(options)}
      value={value}
      onChange={(chosen) => chosen && onChange(chosen)}
    />
  );
}

export function FilterBar({ filters, onChange }: FilterProps) {
  const { tab, typeFilter, dateFilter, from, to, newestFirst } = filters;
  // The two custom dates bound each other: with From on the 10th, To starts at the 10th, and an
  // empty end sets no bound. Reset appears once the type, the date or the order differs from its
  // default; the two days need no check, as they show only while the date filter is "custom". It
  // spreads `noFilters` first and `tab` last, so the open leave tab survives.
  return (
    <Group gap="sm" align="flex-end">
      <Choice
        label="Notification type"
        options={notificationTypeFilters}
        value={typeFilter}
        onChange={(value) => onChange({ typeFilter: value })}
      />
      <Choice
        label="Date"
        options={dateFilters}
        value={dateFilter}
        onChange={(value) => onChange({ dateFilter: value })}
      />
      {dateFilter === "custom" && (
        <>
          <DateField
            w={160}
            clearable
            label={translate("From")}
            value={from}
            maxDate={to ?? undefined}
            onChange={(day) => onChange({ from: day })}
          />
          <DateField
            w={160}
            clearable
            label={translate("To")}
            value={to}
            minDate={from ?? undefined}
            onChange={(day) => onChange({ to: day })}
          />
        </>
      )}
      <Choice
        label="Time order"
        options={orders}
        value={newestFirst ? "newest" : "oldest"}
        onChange={(order) => onChange({ newestFirst: order === "newest" })}
      />
      {(typeFilter !== "all" || dateFilter !== "all" || !newestFirst) && (
        <ResetButton label="Reset" onClick={() => onChange({ ...noFilters, tab })} />
      )}
    </Group>
  );
}
