/*
 * Shows the row of actions for one voucher and decides from the voucher's type, flags and state
 * which of them appear or can be pressed. `ActionBar` lays out the row and hands the voucher to
 * smaller components, which get their own steps, settings and navigation from hooks. Editing,
 * deleting, converting and output start here, while sending, payments and other layouts go back to
 * the parent through callbacks. Two records travel side by side: `voucher` drives the conditions,
 * and `printed` is what goes into the PDF.
 */
import { ActionIcon, Group, Menu } from "@mantine/core";
import {
  IconBrandWhatsapp,
  IconCash,
  IconDotsVertical,
  IconDownload,
  IconIdBadge2,
  IconLayout,
  IconPencil,
  IconPrinter,
  IconReceipt,
  IconTransform,
  IconTrash,
} from "@tabler/icons-react";
import { useNavigate } from "react-router";
import type { VoucherGraph } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { translate } from "#ui/i18n/index.ts";
import {
  chooseInvoiceCopies,
  downloadInvoicePdf,
  openThermalPrintDialog,
  printInvoicePdf,
  type VoucherViewRecord,
} from "#ui/invoices/index.ts";
import { convertPath, familyOf } from "../families.ts";
import { awaitsPayment, deleteRefusal, isConvertible, isOrdinary, isPaidOff } from "./guards.ts";
import { useVoucherSteps } from "./useVoucherSteps.ts";

function EditButton({ voucher }: { voucher: VoucherGraph }) {
  const { edit } = useVoucherSteps(voucher);
  // The button stays in view but disabled when the voucher is not ordinary or is paid off, unlike
  // the actions that `ActionBar` leaves out altogether.
  return (
    <ToolButton label="Edit" icon={IconPencil} disabled={!isOrdinary(voucher) || isPaidOff(voucher)} onClick={edit} />
  );
}

function MoreMenu({
  voucher,
  onOtherLayouts,
  onDeleted,
}: Pick<ActionBarProps, "voucher" | "onOtherLayouts" | "onDeleted">) {
  const { mayDelete, remove } = useVoucherSteps(voucher);
  const { run } = useBusy();
  // A refusal does two things below: it disables Delete and shows its message under it. Without
  // `mayDelete`, neither the item nor the message appears.
  const refusal = deleteRefusal(voucher);

  return (
    <Menu position="bottom-end" shadow="md">
      <Menu.Target>
        <ActionIcon variant="default" size="input-sm" aria-label={translate("More")}>
          <IconDotsVertical size={16} />
        </ActionIcon>
      </Menu.Target>
      <Menu.Dropdown maw={240}>
        <Menu.Item leftSection={<IconLayout size={16} />} onClick={onOtherLayouts}>
          {translate("Other Layouts")}
        </Menu.Item>
        {mayDelete && (
          <Menu.Item
            color="red"
            leftSection={<IconTrash size={16} />}
            disabled={Boolean(refusal)}
            onClick={() => run(() => remove(onDeleted))}
          >
            {translate("Delete")}
          </Menu.Item>
        )}
        {mayDelete && refusal && <Menu.Label>{translate(refusal.message)}</Menu.Label>}
      </Menu.Dropdown>
    </Menu>
  );
}

const MEMBERSHIPS_PATH = "/subscription/index";

function MembershipButton({ membershipId }: Pick<ActionBarProps, "membershipId">) {
  const navigate = useNavigate();
  const mayOpen = useMayOpen();

  function open() {
    // The button depends on the voucher's flag and not on this id, so a missing link shows only on
    // a click. An id of 0 counts as missing too.
    if (!membershipId) throw new Error("Linked subscription could not be found");
    // The id travels in the navigation state and not in the path, so the page that opens has to
    // read it from there.
    return navigate(MEMBERSHIPS_PATH, { state: { openSubscriptionId: membershipId } });
  }

  // Where the user may not open the page, this is false and React draws nothing.
  return mayOpen(MEMBERSHIPS_PATH) && <ToolButton label="View Subscription" icon={IconIdBadge2} onClick={open} />;
}

function OutputButtons({ voucher, printed }: Pick<ActionBarProps, "voucher" | "printed">) {
  const settings = useSettings();

  // Both PDF buttons share this path. `write` has the type of `printInvoicePdf`, so a function
  // passed here must accept the same arguments.
  async function output(write: typeof printInvoicePdf) {
    const copyLabels = await chooseInvoiceCopies(settings);
    // Nothing is written when the choice of copies comes back without labels.
    if (copyLabels) await write({ voucher: printed, settings, copyLabels });
  }

  return (
    <>
      <ToolButton label="Download PDF" icon={IconDownload} onClick={() => output(downloadInvoicePdf)} />
      <ToolButton label="Print Pdf" icon={IconPrinter} onClick={() => output(printInvoicePdf)} />
      {isFlagOn(settings.is_thermal_print) && isOrdinary(voucher) && (
        <ToolButton label="Print Thermal" icon={IconReceipt} onClick={() => void openThermalPrintDialog(voucher)} />
      )}
    </>
  );
}

/**
 * Keyed by the side of the voucher's family. The label is spread into the button, so a convertible
 * voucher of a side without an entry here would get none.
 */
const conversions = { sales: { label: "Convert to invoice" }, purchase: { label: "Convert to Purchase Invoice" } };

interface ActionBarProps {
  voucher: VoucherGraph;
  /** As its document shows it. */
  printed: VoucherViewRecord;
  membershipId: number | null | undefined;
  onSend(): void;
  onPayments(): void;
  onOtherLayouts(): void;
  /**
   * Handed to `remove`, which is started through `run` in the menu.
   */
  onDeleted(): unknown;
}

/**
 * `more` carries `onOtherLayouts` and `onDeleted` on to the menu. A new prop that is not named
 * here goes there as well.
 */
export function ActionBar({ voucher, printed, membershipId, onSend, onPayments, ...more }: ActionBarProps) {
  const navigate = useNavigate();
  return (
    <Group gap="sm">
      {isConvertible(voucher) && (
        <ToolButton
          {...conversions[familyOf(voucher.type).side]}
          primary
          icon={IconTransform}
          onClick={() => navigate(convertPath(voucher))}
        />
      )}
      {awaitsPayment(voucher) && <ToolButton label="Payments" primary icon={IconCash} onClick={onPayments} />}
      <ToolButton label="Send Invoice" icon={IconBrandWhatsapp} onClick={onSend} />
      {isFlagOn(voucher.is_subscription) && <MembershipButton membershipId={membershipId} />}
      {!isFlagOn(voucher.is_service) && <EditButton voucher={voucher} />}
      <Group gap="sm" ml="auto">
        <OutputButtons voucher={voucher} printed={printed} />
        <MoreMenu voucher={voucher} {...more} />
      </Group>
    </Group>
  );
}
