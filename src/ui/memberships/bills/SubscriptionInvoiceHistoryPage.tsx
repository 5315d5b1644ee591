import { Group, Select } from "@mantine/core";
import { IconPrinter } from "@tabler/icons-react";
import { useRef } from "react";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import {
  chooseLayout,
  MembershipSheet,
  membershipLayouts,
  printSheet,
  Sheet,
  useLayoutChoice,
} from "#ui/invoices/index.ts";
import { BillPage } from "./BillPage.tsx";

/** A membership's bill as a tax invoice sheet, in one of three layouts. */
export default function SubscriptionInvoiceHistoryPage() {
  const dispatch = useAppDispatch();
  const settings = useSettings();
  const chosen = useLayoutChoice();
  const layout = membershipLayouts.find(({ flag }) => flag === chosen) ?? membershipLayouts[0];
  const sheet = useRef<HTMLDivElement>(null);
  const actions = () => (
    <Group gap="sm" ml="auto">
      <Select
        w={130}
        aria-label={translate("Layout")}
        data={membershipLayouts.map(({ flag, title }) => ({ value: flag, label: translate(title) }))}
        value={layout.flag}
        onChange={(flag) => flag && dispatch(chooseLayout(flag))}
      />
      <ToolButton label="Print Pdf" icon={IconPrinter} onClick={() => sheet.current && printSheet(sheet.current)} />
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
