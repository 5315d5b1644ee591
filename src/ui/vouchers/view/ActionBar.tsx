import { ActionIcon, Group, Menu } from "@mantine/core";
import {
  IconBrandWhatsapp,
  IconCash,
  IconDotsVertical,
  IconDownload,
  IconIdBadge2,
  IconPencil,
  IconPrinter,
  IconReceipt,
  IconTransform,
  IconTrash,
} from "@tabler/icons-react";
import { useNavigate } from "react-router";
import { isFlagOn } from "#shared/flags.ts";
import type { VoucherGraph } from "#shared/records/index.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { confirm, confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { selectIsGstEnabled, useSettings } from "#ui/core/settings/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import {
  chooseInvoiceCopies,
  downloadInvoicePdf,
  openThermalPrintDialog,
  printInvoicePdf,
  type VoucherViewRecord,
} from "#ui/invoices/index.ts";
import { convertPath, editPath, familyOf } from "../families.ts";
import { deleteVoucher } from "./actions.ts";
import { awaitsPayment, deleteRefusal, editRefusal, isConvertible, isOrdinary, isPaidOff, losesGst } from "./guards.ts";
import { deleteServiceInvoice } from "./serviceInvoices.ts";

const confirmGstLoss = () =>
  confirm({
    title: "GST Disabled",
    message:
      "Existing transaction will be affected because GST toggle is OFF. Some items still have GST applied. Do you want to continue?",
    confirmLabel: "Proceed",
  });

function EditButton({ voucher }: { voucher: VoucherGraph }) {
  const navigate = useNavigate();
  const isGstEnabled = useAppSelector(selectIsGstEnabled);

  async function edit() {
    const refusal = editRefusal(voucher, isGstEnabled);
    if (refusal) throw new Error(refusal.message);
    if (!losesGst(voucher, isGstEnabled) || (await confirmGstLoss()))
      await navigate(editPath(voucher.type, voucher.id));
  }

  return (
    <ToolButton label="Edit" icon={IconPencil} disabled={!isOrdinary(voucher) || isPaidOff(voucher)} onClick={edit} />
  );
}

function MoreMenu({ voucher, onDeleted }: { voucher: VoucherGraph; onDeleted(): unknown }) {
  const dispatch = useAppDispatch();
  const { run } = useBusy();
  const refusal = deleteRefusal(voucher);

  async function remove() {
    if (!(await confirmDelete())) return;
    if (isFlagOn(voucher.is_service)) await dispatch(deleteServiceInvoice(voucher.id)).unwrap();
    else await dispatch(deleteVoucher(voucher.id)).unwrap();
    notify.success("Voucher deleted successfully");
    await onDeleted();
  }

  return (
    <Menu position="bottom-end" shadow="md">
      <Menu.Target>
        <ActionIcon variant="default" size="input-sm" aria-label={translate("More")}>
          <IconDotsVertical size={16} />
        </ActionIcon>
      </Menu.Target>
      <Menu.Dropdown maw={240}>
        <Menu.Item
          color="red"
          leftSection={<IconTrash size={16} />}
          disabled={Boolean(refusal)}
          onClick={() => run(remove)}
        >
          {translate("Delete")}
        </Menu.Item>
        {refusal && <Menu.Label>{translate(refusal.message)}</Menu.Label>}
      </Menu.Dropdown>
    </Menu>
  );
}

const MEMBERSHIPS_PATH = "/subscription/index";

function MembershipButton({ membershipId }: Pick<ActionBarProps, "membershipId">) {
  const navigate = useNavigate();
  const mayOpen = useMayOpen();

  function open() {
    if (!membershipId) throw new Error("Linked subscription could not be found");
    return navigate(MEMBERSHIPS_PATH, { state: { openSubscriptionId: membershipId } });
  }

  return mayOpen(MEMBERSHIPS_PATH) && <ToolButton label="View Subscription" icon={IconIdBadge2} onClick={open} />;
}

function OutputButtons({ voucher, printed }: Pick<ActionBarProps, "voucher" | "printed">) {
  const settings = useSettings();

  async function output(write: typeof printInvoicePdf) {
    const copyLabels = await chooseInvoiceCopies(settings);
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

const conversions = { sales: { label: "Convert to invoice" }, purchase: { label: "Convert to Purchase Invoice" } };

interface ActionBarProps {
  voucher: VoucherGraph;
  /** As its document shows it. */
  printed: VoucherViewRecord;
  membershipId: number | null | undefined;
  onSend(): void;
  onPayments(): void;
  onDeleted(): unknown;
}

export function ActionBar({ voucher, printed, membershipId, onSend, onPayments, onDeleted }: ActionBarProps) {
  const navigate = useNavigate();
  const isStaff = useAppSelector(selectIsStaff);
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
        {!isStaff && <MoreMenu voucher={voucher} onDeleted={onDeleted} />}
      </Group>
    </Group>
  );
}
