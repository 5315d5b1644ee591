/*
 * Shows a membership's bill as an invoice preview with PDF buttons, inside the frame of BillPage,
 * which reads the bill and hands it to both callbacks. The preview and the buttons both work from
 * the bill's `printed` voucher.
 */
import { Group } from "@mantine/core";
import { IconIdBadge2 } from "@tabler/icons-react";
import { useNavigate } from "react-router";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { InvoicePreview, PdfButtons } from "#ui/invoices/index.ts";
import type { ShownBill } from "#ui/vouchers/index.ts";
import { BillPage } from "./BillPage.tsx";

/** A membership's bill in the business's invoice theme. */
export default function SubscriptionInvoiceViewPage() {
  const navigate = useNavigate();
  const settings = useSettings();
  // A bill can come without its membership and then has no button leading there. The membership's
  // id travels in the route's state, not in the address.
  const actions = ({ printed: voucher, membership }: ShownBill) => (
    <>
      {membership && (
        <ToolButton
          label="View Subscription"
          icon={IconIdBadge2}
          onClick={() => navigate("/subscription/index", { state: { openSubscriptionId: membership.id } })}
        />
      )}
      <PdfButtons voucher={voucher} settings={settings} />
    </>
  );
  return (
    <BillPage backTo="/subscription/invoices" actions={actions}>
      {({ printed }) => (
        <Group flex={1} mih={0} align="stretch" wrap="nowrap">
          <InvoicePreview voucher={printed} settings={settings} />
        </Group>
      )}
    </BillPage>
  );
}
