/*
 * Shows leads on the days of their follow-up, one month at a time, and opens a lead when its entry
 * is clicked. The page reads the lead list and hands it to the calendar, which groups it by day
 * for the month shown. The cells and the dialog of a full day both draw from that grouping, so
 * they agree.
 */
import { Anchor, Group, SimpleGrid, Text, UnstyledButton } from "@mantine/core";
import { IconPhone } from "@tabler/icons-react";
import { useMemo, useState } from "react";
import type { LightLead } from "#shared/records/index.ts";
import { formatDate } from "#shared/time/dates.ts";
import { MonthGrid } from "#ui/core/kit/calendar/MonthGrid.tsx";
import { shiftMonth } from "#ui/core/kit/calendar/monthDays.ts";
import { useChosenDay, useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { EmptyState, Loaded, ReadFailure } from "#ui/core/kit/states.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { openLead } from "../details/EnquiryDetailsModal.tsx";
import { followUpsOfMonth } from "../followUps.ts";
import { leadList } from "../store.ts";

/**
 * Serves both the month's cells and the dialog of a day. A missing name or number is shown as a
 * dash, while a missing product leaves its line out.
 */
function FollowUp({ lead }: { lead: LightLead }) {
  return (
    <UnstyledButton
      bg="var(--mantine-primary-color-light)"
      bdrs="sm"
      px={4}
      py={2}
      fz={11}
      lh={1.3}
      ta="center"
      miw={0}
      onClick={() => openLead(lead)}
    >
      <Text inherit fw={700} truncate>
        {lead.name || "-"}
      </Text>
      <Group gap={3} justify="center" wrap="nowrap">
        <IconPhone size={11} />
        {lead.mobile || "-"}
      </Group>
      {lead.product_name && (
        <Text inherit fz={10} c="gray.7" truncate>
          {lead.product_name}
        </Text>
      )}
    </UnstyledButton>
  );
}

function FollowUpCalendar({ leads }: { leads: readonly LightLead[] }) {
  const [month, setMonth] = useChosenDay(shiftMonth(useToday(), 0));
  // Holds the day and not its leads, so an open dialog follows the list. If the day loses its last
  // lead meanwhile, the dialog stays open and shows the empty state.
  const [openDay, setOpenDay] = useState<string>();
  // Grouped again only when the leads or the month change; opening a day does not repeat it.
  const byDay = useMemo(() => followUpsOfMonth(leads, month), [leads, month]);

  // A cell has room for one lead. The whole of a fuller day opens in a dialog.
  function renderDay(day: string) {
    // With three leads on a day, the cell shows the first and "+2 more". A day without leads falls
    // back to an empty array, so neither part is drawn.
    const [first, ...others] = byDay.get(day) ?? [];
    return (
      <>
        {first && <FollowUp lead={first} />}
        {others.length > 0 && (
          <Anchor component="button" fz={11} lh={1.3} fw={600} onClick={() => setOpenDay(day)}>
            +{others.length} {translate("more")}
          </Anchor>
        )}
      </>
    );
  }

  return (
    <>
      <MonthGrid month={month} onMonthChange={setMonth} renderDay={renderDay} ownDaysOnly withToday fill />
      {openDay && (
        <Dialog title={formatDate(openDay)} size={640} onClose={() => setOpenDay(undefined)}>
          <SimpleGrid cols={3} spacing="xs">
            {byDay.get(openDay)?.map((lead) => (
              <FollowUp key={lead.id} lead={lead} />
            ))}
          </SimpleGrid>
          {!byDay.has(openDay) && <EmptyState message="No Records Found." />}
        </Dialog>
      )}
    </>
  );
}

export default function FollowUpCalendarPage() {
  const query = useQuery(leadList);
  // The failure line gets an error only when there is data, so a failed refresh is reported above
  // the calendar. Without data, that is left to `Loaded`, which receives the whole query.
  return (
    <Page title="Follow-Ups Calendar">
      <ReadFailure error={query.data && query.error} />
      <Loaded query={query}>{(leads) => <FollowUpCalendar leads={leads} />}</Loaded>
    </Page>
  );
}
