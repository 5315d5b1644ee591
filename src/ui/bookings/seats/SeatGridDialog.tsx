/*
 * Asks for rows, columns and one seat price, and gives a block its seats or replaces the ones it
 * has. The seats in the block fill the form and also decide between edit and create. On both paths
 * gridFieldsOf turns the typed values into numbers; an edit then goes through editBlock, a first
 * grid through createBlockSeats. Saving closes the dialog only after the action has succeeded.
 */
import { useForm } from "@mantine/form";
import type { Block } from "#shared/records/bookings.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { MoneyInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { editBlock } from "../blocks/store.ts";
import { GridSizeFields } from "./GridSizeFields.tsx";
import { type GridForm, gridFieldsOf, gridFormOf, sideRule } from "./grid.ts";
import { createBlockSeats } from "./store.ts";

function SeatGridDialog({ block, onClose }: { block: Block; onClose(): void }) {
  const dispatch = useAppDispatch();
  const isEdit = block.block_seats.length > 0;
  const form = useForm<GridForm>({
    initialValues: gridFormOf(block.block_seats),
    validateInputOnBlur: true,
    validate: {
      rows: sideRule(translate("Row is required"), translate("Maximum 25 rows allowed")),
      columns: sideRule(translate("Column is required"), translate("Maximum 25 columns allowed")),
      // A price of 0 passes: only the empty field is refused.
      seat_price: (price) => (price === "" ? translate("Seat Price is required") : null),
    },
  });

  async function save() {
    if (form.validate().hasErrors) return;
    // Must come after the validation, because Number("") is 0 and an empty field would go out as 0
    // rows or a price of 0.
    const grid = gridFieldsOf(form.values);
    if (isEdit) {
      // An edit of the block replaces the grid in one step, so a refusal leaves the old seats standing.
      const changes = changedFields(gridFieldsOf(form.getInitialValues()), grid, ["num_rows", "num_columns"]);
      await dispatch(editBlock({ id: block.id, changes })).unwrap();
    } else {
      // A failed action is thrown again by unwrap, so neither the success notice nor onClose runs
      // and the typed values remain.
      await dispatch(createBlockSeats({ block_id: block.id, ...grid })).unwrap();
    }
    notify.success(isEdit ? "Block seats updated successfully!" : "Block seats created successfully");
    onClose();
  }

  return (
    <FormDialog
      title={isEdit ? "Edit Block Seats" : "Create Block Seats"}
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={onClose}
    >
      <GridSizeFields form={form} />
      <MoneyInput label={translate("Seat Price")} withAsterisk {...form.getInputProps("seat_price")} />
    </FormDialog>
  );
}

/** Gives a block its seats, or replaces those that it has. */
export const openSeatGridDialog = (block: Block) =>
  openDialog((close) => <SeatGridDialog block={block} onClose={close} />);
