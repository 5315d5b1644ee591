/*
 * Lays out the page for a new booking and saves it. The form hook supplies the draft and the quote
 * worked out for it, which the choice fields, slot picker, place choices and summary all share.
 * Saving goes through the page hook, which calls save here; button and keyboard use the same
 * page.save and onCancel.
 */
import { Group, Paper, Stack } from "@mantine/core";
import { useLocation, useSearchParams } from "react-router";
import { confirmDiscard } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { FormActions, useFormPage } from "#ui/core/kit/page/formPages.tsx";
import { useFormKeys } from "#ui/core/kit/page/useFormKeys.ts";
import { FailedState } from "#ui/core/kit/states.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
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
  const [params] = useSearchParams();
  const form = useBookingForm(start);
  const { draft, quote } = form;
  // Without a "from" parameter in the address, leaving leads to the calendar view.
  const exit = `/reservation/index?view=${params.get("from") ?? "calendar"}`;
  const page = useFormPage({ isDirty: form.isChanged, exit, onSave: save });

  // Resolves to the invoice path on success, and to undefined when the form is not ready or the
  // draft is refused. All refusals are shown at once, before anything is sent.
  async function save() {
    if (!form.isReady) return;
    const refusals = refusalsOf(draft, quote);
    for (const { message } of refusals) notify.error(message);
    if (refusals.length > 0) return;
    try {
      // A rejected thunk does not throw by itself; unwrap makes it, so that the catch below sees
      // it.
      const saved = await dispatch(createReservation(requestOf(draft, quote))).unwrap();
      notify.success("Reservation Created Successfully");
      return invoicePath(saved);
    } catch (error) {
      // Another desk may have taken the place or changed a price.
      void form.reload();
      // Swallowing the error would make save resolve to undefined, just as for a refused draft.
      throw error;
    }
  }

  // Busy is tested first, so nobody is asked about discarding while a save is running.
  const onCancel = async () => !page.busy && (await confirmDiscard()) && page.leave();
  useFormKeys({ onSave: page.save, onCancel });

  const actions = <FormActions page={page} isReady={form.isReady} onCancel={onCancel} />;
  // Seats can be offered as soon as the block is known, but the booking type waits for a chosen
  // slot.
  const { block, hasSeats, slots } = quote;
  return (
    <BookingsPage title="Create Reservation" actions={actions} leadsOn>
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
  // The router gives each navigation its own key, so React mounts a new form even when the path
  // stays the same. State is null when the link passed none.
  const { key, state } = useLocation();
  return <ReservationForm key={key} start={state ?? {}} />;
}
