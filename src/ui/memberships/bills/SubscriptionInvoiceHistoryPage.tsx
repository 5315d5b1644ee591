/*
 * Shows a membership's bill as a sheet that can be printed. BillPage reads the bill and calls back
 * for the buttons and the content, so this page holds only the layout and the reference to the
 * sheet. A bill without a membership is drawn with an empty subscription number.
 */
import { Group } from "@mantine/core";
import { IconPrinter } from "@tabler/icons-react";
import { useRef } from "react";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { printElement } from "#ui/core/kit/pdf/picturePdf.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { LayoutSelect, MembershipSheet, membershipLayouts, Sheet, useChosenLayout } from "#ui/invoices/index.ts";
import { BillPage } from "./BillPage.tsx";

/** A membership's bill as a tax invoice sheet, in one of three layouts. */
export default function SubscriptionInvoiceHistoryPage() {
  const settings = useSettings();
  const layout = useChosenLayout(membershipLayouts);
  // The button and the sheet come from separate callbacks, and this ref joins them. While no sheet
  // is drawn it is null and a click prints nothing.
  const sheet = useRef<HTMLDivElement>(null);
  const actions = () => (
    <Group gap="sm" ml="auto">
      <LayoutSelect layouts={membershipLayouts} />
      <ToolButton label="Print Pdf" icon={IconPrinter} onClick={() => sheet.current && printElement(sheet.current)} />
    </Group>
  );
  return (
    <BillPage backTo="/subscription/index" actions={actions}>
      {({ printed, membership }) => (
        <Sheet ref={sheet}>
          <MembershipSheet
            voucher={printed}
            settings={settings}
            subscriptionNumber={membership?.subscription_number ?? ""}
            layout={layout}
          />
        </Sheet>
      )}
    </BillPage>
  );
}
