/*
 * Creates or edits a block in one dialog, depending on whether a block is passed in. The form
 * holds the fields of both seat types, and the chosen type decides which inputs are drawn, which
 * are checked and which are sent. Saving validates, guards the seat layout, works out what changed
 * and dispatches to the store, in that order. The dialog then closes with the saved block, which
 * is what the promise of the opener yields.
 */
import { SegmentedControl, TextInput } from "@mantine/core";
import { useForm } from "@mantine/form";
import type { Block } from "#shared/records/bookings.ts";
import { PriceField, selectDefaultTax, TaxSelect } from "#ui/catalogue/index.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { MoneyInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { GridSizeFields } from "../seats/GridSizeFields.tsx";
import { requireNoReservations } from "../seats/grid.ts";
import { type BlockForm, blockFaults, blockFormOf, buildBlockPayload, changesLayout, seatTypes } from "./blockForm.ts";
import { createBlock, editBlock } from "./store.ts";

/**
 * Counted before and after a save, to notice rules that the save has switched off.
 */
const activeRules = ({ price_rules }: Block) => price_rules.filter(({ is_active }) => is_active).length;

interface BlockDialogOptions {
  /** The block to edit; without one, a new block is made. */
  block?: Block;
  /**
   * The known blocks, for the check on duplicate names. The edited block may be among them, as the
   * dialog takes it out itself.
   */
  blocks: readonly Block[];
}

function BlockDialog({ block, blocks, onClose }: BlockDialogOptions & { onClose(saved?: Block): void }) {
  const dispatch = useAppDispatch();
  const defaultTax = useAppSelector((state) => selectDefaultTax(state, "GST_18"));
  // Without this an edited block would clash with its own name. For a new block the id compared is
  // undefined, so none is dropped.
  const others = blocks.filter(({ id }) => id !== block?.id);
  const form = useForm<BlockForm>({
    initialValues: blockFormOf(block, defaultTax),
    validate: (values) => blockFaults(values, others),
  });
  const hasSeats = form.values.block_seat_type === "fixed_seats";
  // Names the form field behind the price input. It is also that input's key, so switching the
  // seat type mounts a new input instead of carrying the old one over to another field.
  const priceField = hasSeats ? "seat_price" : "block_price";
  // Up to two sentences: false entries are filtered out before joining, so a missing one leaves no
  // stray space. The note on price rules needs an edited block whose seat type is unchanged and at
  // least one active rule.
  const priceAdvice = [
    !hasSeats && translate("For the whole place, however many come."),
    block?.block_seat_type === form.values.block_seat_type &&
      activeRules(block) > 0 &&
      translate("Price rules keep their own prices."),
  ]
    .filter(Boolean)
    .join(" ");

  // A throw or a rejected request leaves by way of the promise given to FormDialog, so the lines
  // that notify and close are not reached.
  async function save() {
    if (form.validate().hasErrors) return;
    // Comes before any request. The result is not used, so this can stop the save only by
    // throwing. Edits that leave the seat type and grid size alone skip it.
    if (block && changesLayout(block, form.values)) requireNoReservations(block);
    // Both payloads go through the same builder, so the comparison is between values converted in
    // the same way and not between typed text and stored numbers.
    const opened = buildBlockPayload(form.getInitialValues());
    const fields = buildBlockPayload(form.values);
    const changes = changedFields(opened, fields, ["num_rows", "num_columns"], [priceField, "is_tax_included"]);
    // An edit sends the changes alone, while a new block sends all its fields. Unwrap turns a
    // rejected action into a throw.
    const saved = await (block
      ? dispatch(editBlock({ id: block.id, changes }))
      : dispatch(createBlock(fields))
    ).unwrap();
    notify.success(block ? "Block updated successfully" : "Block created successfully");
    // With three active rules before and one in the answer, the warning appears; an equal or
    // higher number stays silent.
    if (block && activeRules(saved) < activeRules(block)) {
      notify.warning("The price rules were made for the other seat type, so they are switched off.");
    }
    onClose(saved);
  }

  return (
    <FormDialog
      title={block ? "Edit Block" : "Create Block"}
      submitLabel={block ? "Save" : "Create Block"}
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={() => onClose()}
    >
      <TextInput label={translate("Name")} withAsterisk data-autofocus {...form.getInputProps("name")} />
      <TextInput label={translate("Description")} {...form.getInputProps("description")} />
      <SegmentedControl
        aria-label={translate("Seat Type")}
        color="brand"
        mt={4}
        data={translateOptions(seatTypes)}
        {...form.getInputProps("block_seat_type")}
      />
      {hasSeats && <GridSizeFields form={form} />}
      <PriceField
        key={priceField}
        label={hasSeats ? "Seat Price" : "Price / Slot"}
        price={{ placeholder: "0.00", description: priceAdvice, ...form.getInputProps(priceField) }}
        taxMode={form.getInputProps("is_tax_included")}
      />
      {!hasSeats && (
        <MoneyInput
          label={translate("Per Person Cost (optional)")}
          description={translate("The first booking closes the slot. To sell places one by one, choose Fixed Seats.")}
          {...form.getInputProps("per_person_cost")}
        />
      )}
      <TaxSelect label={translate("GST Tax Rate")} withAsterisk {...form.getInputProps("tax_code")} />
    </FormDialog>
  );
}

/** Resolves with the saved block, or with nothing when cancelled. */
export const openBlockDialog = (options: BlockDialogOptions) =>
  openDialog<Block>((close) => <BlockDialog {...options} onClose={close} />);
