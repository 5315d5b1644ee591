/*
 * Shows the text that goes with the invoice PDF and offers two ways out of the preview. Skipping
 * clears the stored preview flag where there is one and leaves at once. Sending waits for the
 * server and leaves only on success. Both report back through `onDone`, with which the page closes
 * the banner.
 */
import { Badge, Button, Group, Paper, Text, ThemeIcon, Tooltip } from "@mantine/core";
import { IconBrandWhatsapp, IconSend } from "@tabler/icons-react";
import { errorMessage } from "#shared/errors.ts";
import type { VoucherGraph } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusinessName } from "#ui/core/settings/selectors.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { endPreview, sendWhatsAppInvoice } from "./actions.ts";

/** The message as the customer will get it. `onDone` follows a send or a skip. */
export function WhatsAppBanner({ voucher, onDone }: { voucher: VoucherGraph; onDone(): void }) {
  const dispatch = useAppDispatch();
  const businessName = useBusinessName();

  function skip() {
    // A preview started by hand from the action bar has no stored flag, so there is nothing to
    // clear. The dispatch is not awaited: the banner closes whatever its outcome.
    if (isFlagOn(voucher.is_invoice_preview)) void dispatch(endPreview(voucher.id));
    onDone();
    notify.success("Back to invoice view");
  }

  async function send() {
    try {
      // Without `unwrap` a failed action would resolve like a successful one, and the success
      // notice would appear. `sendWhatsAppInvoice` clears the stored flag itself once the answer
      // says the message is queued, so this method does not.
      await dispatch(sendWhatsAppInvoice(voucher)).unwrap();
      notify.success("Invoice sent successfully via WhatsApp");
      onDone();
    } catch (error) {
      // `onDone` is not reached here, so the banner stays open and the user can send again or
      // skip.
      notify.error(errorMessage(error), { title: "Unable to send invoice via WhatsApp" });
    }
  }

  return (
    <Paper withBorder bg="green.0" px="sm" py="xs">
      <Group gap="sm" wrap="nowrap">
        <Tooltip label={translate("This invoice PDF will be sent to the customer via WhatsApp.")}>
          <ThemeIcon color="green" size={36} radius="xl">
            <IconBrandWhatsapp size={22} />
          </ThemeIcon>
        </Tooltip>
        <div style={{ flex: 1 }}>
          <Group gap="xs">
            <Text size="xs" fw={600}>
              {translate("WHATSAPP PREVIEW:")}
            </Text>
            <Badge variant="default" tt="none" leftSection={<b>PDF</b>}>
              {voucher.voucher_number}.pdf
            </Badge>
          </Group>
          <Text>
            {translate("Thank you for your purchase of")} <PriceText fw={600} price={voucher.grand_total} />{" "}
            {translate("from")} <b>{businessName}</b>. {translate("Your invoice PDF is attached.")}
          </Text>
        </div>
        <Button variant="default" onClick={skip}>
          {translate("Skip")}
        </Button>
        <ToolButton label="Send Invoice" primary color="green" icon={IconSend} onClick={send} />
      </Group>
    </Paper>
  );
}
