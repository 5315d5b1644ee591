import { Image } from "@mantine/core";
import { drawingSVG, qrcode } from "bwip-js/browser";

/** A QR code on white, with its quiet margin. `level` is its error correction. */
export function QrCode({ text, size, level = "L" }: { text: string; size: number; level?: "L" | "H" }) {
  const options = { bcid: "qrcode", text, eclevel: level };
  const svg = qrcode(options, drawingSVG());
  return <Image src={`data:image/svg+xml,${encodeURIComponent(svg)}`} alt={text} w={size} h={size} p={6} bg="white" />;
}
