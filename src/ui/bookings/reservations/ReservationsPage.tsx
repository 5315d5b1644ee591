/*
 * Shows reservations either as a calendar or as a list, under tabs that switch between the two.
 * The chosen view is local state that starts from the address, and it is passed along when the
 * user goes on to create a reservation.
 */
import { Group, Tabs } from "@mantine/core";
import { IconCalendarWeek, IconList } from "@tabler/icons-react";
import { useState } from "react";
import { useNavigate, useSearchParams } from "react-router";
import { CreateButton } from "#ui/core/kit/buttons.tsx";
import { translate } from "#ui/i18n/index.ts";
import { BookingsPage } from "../BookingsPage.tsx";
import { ReservationCalendar } from "../calendar/ReservationCalendar.tsx";
import { ReservationList } from "./ReservationList.tsx";

export default function ReservationsPage() {
  const navigate = useNavigate();
  const [params] = useSearchParams();
  // The address is read for the first value only; switching tabs later does not write back to it.
  // With "?view=list" the page opens on the list, and without the parameter on the calendar.
  const [view, setView] = useState(params.get("view") ?? "calendar");
  // The tab handler may be given null, and the check on it keeps the current view in that case.
  // Only the value "calendar" shows the calendar; any other shows the list.
  return (
    <BookingsPage title="Reservations">
      <Group gap="sm" wrap="nowrap" align="flex-end" mt={-6}>
        <Tabs flex={1} value={view} onChange={(chosen) => chosen && setView(chosen)}>
          <Tabs.List>
            <Tabs.Tab value="calendar" leftSection={<IconCalendarWeek size={16} />} px="sm" fw={500}>
              {translate("Calendar View")}
            </Tabs.Tab>
            <Tabs.Tab value="list" leftSection={<IconList size={16} />} px="sm" fw={500}>
              {translate("List View")}
            </Tabs.Tab>
          </Tabs.List>
        </Tabs>
        <CreateButton label="Create Reservation" onClick={() => navigate(`/reservation/create?from=${view}`)} />
      </Group>
      {view === "calendar" ? <ReservationCalendar /> : <ReservationList />}
    </BookingsPage>
  );
}
