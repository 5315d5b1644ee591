import { Button, Group, Paper, Stack } from "@mantine/core";
import { useRef } from "react";
import { useLocation, useSearchParams } from "react-router";
import { confirmDiscard } from "#ui/core/kit/dialogs/confirm.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { leaveIfSaved } from "#ui/core/kit/leaveIfSaved.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useFormKeys } from "#ui/core/kit/page/useFormKeys.ts";
import { FailedState } from "#ui/core/kit/states.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useNavigateFromHere } from "#ui/core/routing/useNavigateFromHere.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { BookingsPage } from "../BookingsPage.tsx";
import { invoicePath } from "../reservations/rows.ts";
import { createReservation } from "../reservations/store.ts";
import { ChoiceFields } from "./ChoiceFields.tsx";
import { type BookingStart, refusalsOf, requestOf } from "./draft.ts";
import { BookingTypeChoice, SeatChoice } from "./Places.tsx";
import { SlotPicker } from "./SlotPicker.tsx";
import { SummaryCard } from "./SummaryCard.tsx";
import { useBookingForm } from "./useBookingForm.ts";

function ReservationForm({ start }: { start: BookingStart }) {
  const dispatch = useAppDispatch();
  const navigate = useNavigateFromHere();
  const [params] = useSearchParams();
  const form = useBookingForm(start);
  const { draft, quote } = form;
  const { busy, run } = useBusy();
  const isDone = useRef(false);
  useNavigationGuard(() => !isDone.current && form.isChanged);

  function leave(path: string) {
    isDone.current = true;
    return navigate(path, { replace: true });
  }
  const toBookings = () => leave(`/reservation/index?view=${params.get("from") ?? "calendar"}`);

  async function save() {
    requireTakenTexts();
    const refusals = refusalsOf(draft, quote);
    for (const { message } of refusals) notify.error(message);
    if (refusals.length > 0) return;
    try {
      const saved = await leaveIfSaved(dispatch(createReservation(requestOf(draft, quote))).unwrap(), toBookings);
      notify.success("Reservation Created Successfully");
      await leave(invoicePath(saved));
    } catch (error) {
      // Another desk may have taken the place or changed a price.
      void form.reload();
      throw error;
    }
  }

  const onSave = () => form.isReady && run(save);
  const onCancel = async () => !busy && (await confirmDiscard()) && toBookings();
  useFormKeys({ onSave, onCancel });

  const actions = (
    <>
      <Button variant="default" onClick={onCancel}>
        {translate("Cancel")}
      </Button>
      <Button loading={busy} disabled={!form.isReady} onClick={onSave}>
        {translate("Save")}
      </Button>
    </>
  );
  const { block, hasSeats, slots } = quote;
  return (
    <BookingsPage title="Create Reservation" actions={actions}>
      <ChoiceFields form={form} />
      <Group gap="sm" wrap="nowrap" align="stretch" flex={1} mih={0}>
        <Paper withBorder flex={1} miw={0} p="md" style={{ overflow: "auto" }}>
          <Stack gap="sm" h="100%">
            {form.failure ? <FailedState message={form.failure} onRetry={form.reload} /> : <SlotPicker form={form} />}
            {block && hasSeats && <SeatChoice form={form} block={block} />}
            {block && !hasSeats && slots.length > 0 && <BookingTypeChoice form={form} block={block} />}
          </Stack>
        </Paper>
        <SummaryCard form={form} />
      </Group>
    </BookingsPage>
  );
}

/** Every opening starts a fresh draft. */
export default function CreateReservationPage() {
  const { key, state } = useLocation();
  return <ReservationForm key={key} start={state ?? {}} />;
}
