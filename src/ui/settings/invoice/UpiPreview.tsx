/*
 * Shows a UPI ID as a QR code of its payment link, and nothing at all while the ID is invalid.
 */
import { Image, Input } from "@mantine/core";
import { drawingSVG, qrcode } from "bwip-js/browser";
import { isUpiId, upiPaymentLink } from "#shared/upi.ts";
import { translate } from "#ui/i18n/index.ts";

export function UpiPreview({ upiId }: { upiId: string }) {
  if (!isUpiId(upiId)) return null;
  const svg = qrcode({ bcid: "qrcode", text: upiPaymentLink(upiId) }, drawingSVG());
  // The SVG is percent-encoded because a raw # in it would cut the data URL short.
  return (
    <Input.Wrapper label={translate("Preview")} labelElement="div">
      <Image src={`data:image/svg+xml,${encodeURIComponent(svg)}`} alt={translate("Payment UPI ID")} w={100} h={100} />
    </Input.Wrapper>
  );
}
