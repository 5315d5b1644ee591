/*
 * Shows what a quick bill comes to, what was received and who buys, beside the buttons that change
 * these. It works out no sums: figures arrive in `totals`, and each edit hands a dialog component
 * up through `onEdit`. `Section` and `Row` translate the titles and labels they are given, so
 * callers pass the plain text.
 */
import { Button, Group, Paper, Stack, Text, Title } from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import type { ComponentType, ReactNode } from "react";
import { IconButton, onceEvenIfSlow } from "#ui/core/kit/buttons.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { PosView } from "../engine/PosEngine.tsx";
import { posPaymentModes } from "../engine/payment.ts";
import { billFacts } from "../panel/billFacts.ts";
import { CustomerBalance } from "../panel/CustomerBalance.tsx";
import { AddChargesModal, EditCustomerModal, type QuickDialogProps, ReceiveAmountModal } from "./dialogs.tsx";

/**
 * Text alone: the key itself is bound in the screen's shortcuts, so a changed key has to be
 * changed in both places.
 */
export function KeyHint({ keys }: { keys: string }) {
  return <Text span inherit fz="xs" fw={400} opacity={0.7} ml={6}>{`[${keys}]`}</Text>;
}

interface SectionProps {
  title: string;
  /**
   * Left out, the section has neither a pencil nor a key hint, as with the bill details.
   */
  edit?: { label: string; keys: string; onClick(): void };
  children: ReactNode;
}

/**
 * The translated title serves twice, as the heading and as the name of the region for screen
 * readers.
 */
function Section({ title, edit, children }: SectionProps) {
  return (
    <Paper component="section" aria-label={translate(title)} withBorder p="md">
      <Stack gap="xs">
        <Group justify="space-between" h={24}>
          <Title order={3}>
            {translate(title)}
            {edit && <KeyHint keys={edit.keys} />}
          </Title>
          {edit && <IconButton label={edit.label} icon={IconPencil} onClick={edit.onClick} />}
        </Group>
        {children}
      </Stack>
    </Paper>
  );
}

function Row({ label, amount, isTotal }: { label: string; amount: number; isTotal?: boolean }) {
  return (
    <Group justify="space-between" fz={isTotal ? "xl" : "sm"} fw={isTotal ? 600 : 400}>
      <span>{translate(label)} :</span>
      <PriceText fixed price={amount} />
    </Group>
  );
}

interface QuickBillSummaryProps extends Pick<PosView, "bill" | "totals"> {
  isSaving: boolean;
  /**
   * Gets the component itself; the screen supplies its bill and its way to close.
   */
  onEdit(dialog: ComponentType<QuickDialogProps>): void;
  onSave(): void;
}

/**
 * CESS and charges appear only above zero, whereas the round-off follows the bill's own switch and
 * so may show 0 or a negative figure. The change is the balance with its sign turned: a balance of
 * -20 reads as 20, and one of 30 reads as -30. While nothing has been received the row shows 0, so
 * an untouched bill does not display its balance there.
 */
export function QuickBillSummary({ bill, totals, isSaving, onEdit, onSave }: QuickBillSummaryProps) {
  const { sums, charges, roundoff, payable, receivedNow, balance } = totals;
  // A mode that is not in the list gives undefined, and the row then has an empty label instead of
  // failing.
  const mode = posPaymentModes.find(({ code }) => code === bill.payment.mode);
  return (
    <Stack gap="sm" w="max(340px, 33%)" style={{ overflowY: "auto" }}>
      <Button variant="default" size="md" flex="none" onClick={() => onEdit(AddChargesModal)}>
        {translate("Add Additional Charges")}
        <KeyHint keys="F3" />
      </Button>
      <Section title="Bill Details">
        <Row label="Sub Total" amount={sums.subtotal} />
        <Row label="Tax" amount={sums.tax_total} />
        {sums.cess_total > 0 && <Row label="CESS" amount={sums.cess_total} />}
        {charges > 0 && <Row label="Additional charges" amount={charges} />}
        {bill.isRoundedOff && <Row label="Round Off" amount={roundoff} />}
        <Row label="Total" amount={payable} isTotal />
      </Section>
      <Section
        title="Received Amount"
        edit={{ label: "Receive Amount", keys: "F4", onClick: () => onEdit(ReceiveAmountModal) }}
      >
        <Row label={mode?.label ?? ""} amount={receivedNow} />
        <Row label="Change Return" amount={receivedNow > 0 ? -balance : 0} />
      </Section>
      <Section
        title="Customer Details"
        edit={{ label: "Edit Customer", keys: "F5", onClick: () => onEdit(EditCustomerModal) }}
      >
        <Text>{billFacts(bill).party}</Text>
        <CustomerBalance party={bill.party} />
      </Section>
      <Button size="md" mt="auto" flex="none" loading={isSaving} onClick={onceEvenIfSlow(onSave)}>
        {translate("Save")}
        <KeyHint keys="F7" />
      </Button>
    </Stack>
  );
}
