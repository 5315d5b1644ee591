import type { Image, SKRSContext2D } from "@napi-rs/canvas";
import { drawingSVG, qrcode } from "bwip-js/generic";
import { cardNameSize } from "#shared/memberships/card.ts";
import { stateName } from "#shared/states.ts";
import { fontOf, loadCanvas } from "../files/canvas.ts";
import type { Row } from "../frame/database.ts";
import type { Settings } from "../settings/settings.ts";

/** In the pixels of the preview in the settings. The picture has three to each of these, which prints sharply. */
const CARD = { width: 315, height: 440, margin: 16, scale: 3 };
const CENTRE = CARD.width / 2;
const PHOTO = { top: 132, size: 120 };
const CODE = { top: 312, size: 92, quiet: 9 };

const textOf = (value: unknown) =>
  String(value ?? "")
    .replace(/\s+/g, " ")
    .trim();
const colourOf = (value: unknown) => /^#([\da-f]{3}|[\da-f]{6})$/i.exec(textOf(value))?.[0];

/** Only a picture that travels inside its record is drawn: the server follows no address that a terminal gave it. */
async function pictureOf(source: unknown): Promise<Image | null> {
  const content = /^data:image\/(?:png|jpeg|webp);base64,(.+)$/s.exec(String(source))?.[1];
  if (!content) return null;
  return loadCanvas()
    .loadImage(Buffer.from(content, "base64"))
    .catch(() => null);
}

function fillRounded(
  card: SKRSContext2D,
  fill: SKRSContext2D["fillStyle"],
  box: [number, number, number, number],
  radius: number,
) {
  card.fillStyle = fill;
  card.beginPath();
  card.roundRect(...box, radius);
  card.fill();
}

function drawBlank(card: SKRSContext2D, { color1, color2 }: Settings): void {
  const first = colourOf(color1) ?? colourOf(color2) ?? "#ffffff";
  const gradient = card.createLinearGradient(-40, 160, CARD.width + 40, 280);
  gradient.addColorStop(0.084, first);
  gradient.addColorStop(0.903, colourOf(color2) ?? first);
  fillRounded(card, "#dee2e6", [0, 0, CARD.width, CARD.height], 16);
  fillRounded(card, gradient, [1, 1, CARD.width - 2, CARD.height - 2], 15);
  fillRounded(card, "#ced4da", [CENTRE - 24, CARD.margin, 48, 8], 4);
  fillRounded(card, "#dee2e6", [CARD.margin, 120, CARD.width - 2 * CARD.margin, 1], 0);
}

/** The picture in the middle of a square, as large as `fit` allows: `Math.min` shows all of it, `Math.max` fills. */
function drawInSquare(
  card: SKRSContext2D,
  picture: Image,
  [x, y, side]: [number, number, number],
  fit: typeof Math.min,
) {
  const scale = fit(side / picture.width, side / picture.height);
  const [width, height] = [picture.width * scale, picture.height * scale];
  card.drawImage(picture, x + (side - width) / 2, y + (side - height) / 2, width, height);
}

function drawPortrait(card: SKRSContext2D, photo: Image | null): void {
  const { top, size } = PHOTO;
  card.save();
  fillRounded(card, "#f1f3f5", [CENTRE - size / 2, top, size, size], size / 2);
  card.clip();
  if (photo) {
    drawInSquare(card, photo, [CENTRE - size / 2, top, size], Math.max);
  } else {
    fillRounded(card, "#adb5bd", [CENTRE - 22, top + 24, 44, 44], 22);
    fillRounded(card, "#adb5bd", [CENTRE - 42, top + 76, 84, 84], 42);
  }
  card.restore();
}

/** Dark on white whatever the card's colours, or no scanner would read it. */
async function drawCode(card: SKRSContext2D, text: string): Promise<void> {
  const { top, size, quiet } = CODE;
  const side = size - 2 * quiet;
  const options = { bcid: "qrcode", text, eclevel: "H" };
  const svg = qrcode(options, drawingSVG()).replace(
    "<svg",
    `<svg width="${side * CARD.scale}" height="${side * CARD.scale}"`,
  );
  fillRounded(card, "#ffffff", [CENTRE - size / 2, top, size, size], 4);
  card.drawImage(await loadCanvas().loadImage(Buffer.from(svg)), CENTRE - side / 2, top + quiet, side, side);
}

/** A member's card as a PNG file, in the business's colours. Its code holds the member number. */
export async function drawCard(member: Row, settings: Settings): Promise<Buffer> {
  const canvas = loadCanvas().createCanvas(CARD.width * CARD.scale, CARD.height * CARD.scale);
  const card = canvas.getContext("2d");
  card.scale(CARD.scale, CARD.scale);
  drawBlank(card, settings);
  drawPortrait(card, await pictureOf(member.photo));
  const logo = await pictureOf(settings.logo);
  if (logo) drawInSquare(card, logo, [CARD.margin, 34, 80], Math.min);
  const number = textOf(member.member_id);
  if (number) await drawCode(card, number);

  /** A line that is too long is narrowed to fit. Without a left edge it is centred. */
  function write(text: string, y: number, size: number, { left, bold }: { left?: number; bold?: boolean } = {}) {
    card.font = fontOf(size, bold);
    card.fillStyle = colourOf(settings.textColor) ?? "#1a1d23";
    card.textAlign = left ? "left" : "center";
    card.fillText(text, left ?? CENTRE, y, CARD.width - CARD.margin - (left ?? CARD.margin));
  }

  const left = logo ? CARD.margin + 92 : undefined;
  const name = textOf(settings.business_name);
  const place = [settings.city, stateName(Number(settings.state))].filter(Boolean).join(", ");
  const phone = textOf(settings.business_phone);
  const lines = [
    settings.business_address,
    [place, settings.pincode].filter(Boolean).join(" - "),
    phone && `Contact: ${phone}`,
  ];
  write(name, 56, cardNameSize(name), { left, bold: true });
  for (const [index, line] of lines.map(textOf).filter(Boolean).entries()) write(line, 75 + 15 * index, 11, { left });
  write(textOf(member.member_name), 278, 16, { bold: true });
  write(number, 298, 13);
  write("Scan the QR code for membership details.", 423, 11);
  return canvas.encode("png");
}
