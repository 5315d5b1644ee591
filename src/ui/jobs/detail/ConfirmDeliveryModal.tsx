/*
 * Asks when a job was delivered before it is marked so, offering the moment the dialog was opened.
 * It saves nothing itself: the answer goes to the caller through onClose.
 */
import { SimpleGrid, Text } from "@mantine/core";
import { useState } from "react";
import { useOpenedAt } from "#ui/core/kit/calendar/useChosenDay.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { MomentFields } from "#ui/core/kit/fields/MomentFields.tsx";
import { type Moment, momentOf } from "#ui/core/kit/fields/moment.ts";
import { translate } from "#ui/i18n/index.ts";
import { writeMoment } from "../times.ts";
import { coveredMessage } from "./confirmInvoice.tsx";

interface ConfirmDeliveryProps {
  makesInvoice: boolean;
  /**
   * A call without a time means that the user backed out, so the caller must not mark the job as
   * delivered then.
   */
  onClose(deliveredAt?: string): void;
}

/** Closes with the time of the delivery when that is confirmed. */
export function ConfirmDeliveryModal({ makesInvoice, onClose }: ConfirmDeliveryProps) {
  const openedAt = useOpenedAt();
  const [chosen, setMoment] = useState<Moment>();
  const usual = momentOf(openedAt);
  // Until the user changes something, chosen stays undefined and the moment of opening counts.
  // Confirming straight away therefore sends that moment, while a day that has been emptied blocks
  // the button.
  const moment = chosen ?? usual;
  return (
    <FormDialog
      title="Confirm Delivery"
      submitLabel="Confirm Delivery"
      submitDisabled={!moment.day}
      onSubmit={() => onClose(writeMoment(moment))}
      onClose={() => onClose()}
    >
      <Text>
        {translate(
          "Please update the actual delivery date before marking as delivered. Invoice will be generated automatically.",
        )}{" "}
        {makesInvoice && translate(coveredMessage)}
      </Text>
      <SimpleGrid cols={2}>
        <MomentFields dayLabel="Date" timeLabel="Time" value={chosen} usual={usual} onChange={setMoment} />
      </SimpleGrid>
    </FormDialog>
  );
}
