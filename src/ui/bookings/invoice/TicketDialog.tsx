/*
 * Shows a reservation's ticket in a dialog and prints it from there. The print button reads the
 * rendered ticket through a ref, so what is printed is what is on screen.
 */
import { IconPrinter } from "@tabler/icons-react";
import { useRef } from "react";
import type { Reservation } from "#shared/records/bookings.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { HeadedDialog } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { printElement } from "#ui/core/kit/pdf/picturePdf.ts";
import { translate } from "#ui/i18n/index.ts";
import { Ticket } from "./Ticket.tsx";

export function TicketDialog({ reservation, onClose }: { reservation: Reservation; onClose(): void }) {
  const ticket = useRef<HTMLDivElement>(null);
  // The ref is null until the ticket is mounted; a click before that does nothing.
  const print = () => ticket.current && printElement(ticket.current);

  const printButton = <ToolButton label="Print PDF" primary icon={IconPrinter} onClick={print} />;
  // The ref wraps the ticket alone, which keeps the dialog's title and button off the print.
  return (
    <HeadedDialog
      title={translate("Reservation Ticket")}
      actions={printButton}
      size={570}
      closeOnClickOutside={false}
      onClose={onClose}
    >
      <div ref={ticket}>
        <Ticket reservation={reservation} />
      </div>
    </HeadedDialog>
  );
}
