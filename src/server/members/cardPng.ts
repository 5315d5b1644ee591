import type { Image, SKRSContext2D } from "@napi-rs/canvas";
import { drawingSVG, qrcode } from "bwip-js/generic";
import { stateName } from "#shared/gst/states.ts";
import { cardNameSize } from "#shared/memberships/card.ts";
import { fontOf, loadCanvas } from "../files/canvas.ts";
import { wrap } from "../files/pdfPages.ts";
import type { Row } from "../frame/database.ts";
import type { Settings } from "../settings/settings.ts";

/** In the pixels of the preview in the settings. The picture has three to each of these, which prints sharply. */
const CARD = { width: 315, height: 440, margin: 16, scale: 3 };
const CENTRE = CARD.width / 2;
const HEADING = { top: 30, bottom: 118 };
const PHOTO = { top: 132, size: 120 };
const NAME = { top: 252, bottom: 287 };
const CODE = { top: 312, size: 92, quiet: 9 };

const LEADING = 1.35;

interface TextStyle {
  size: number;
  bold?: boolean;
  /** Text that does not start beside the logo is centred. */
  besideLogo?: boolean;
}

type Line = [text: string, style: TextStyle];

const heightOf = (lines: Line[]) => lines.reduce((sum, [, { size }]) => sum + size * LEADING, 0);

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

  const left = logo ? CARD.margin + 92 : undefined;

  const startOf = ({ besideLogo }: TextStyle) => (besideLogo && left) || CARD.margin;
  const widthOf = (style: TextStyle) => CARD.width - CARD.margin - startOf(style);

  /** A word that is too long is narrowed to fit. */
  function write(text: string, y: number, style: TextStyle) {
    const isLeft = startOf(style) === left;
    card.font = fontOf(style.size, style.bold);
    card.fillStyle = colourOf(settings.textColor) ?? "#1a1d23";
    card.textAlign = isLeft ? "left" : "center";
    card.fillText(text, isLeft ? left : CENTRE, y, widthOf(style));
  }

  function wrapped(texts: Line[], scale: number): Line[] {
    return texts.flatMap(([text, style]) => {
      const scaled = { ...style, size: style.size * scale };
      return wrap(card, text, { ...scaled, width: widthOf(style) }).map((line): Line => [line, scaled]);
    });
  }

  /** In the middle of a stretch of the card. Long texts wrap, and all are set smaller until they find room. */
  function writeBlock({ top, bottom }: typeof NAME, texts: Line[]) {
    const set = texts.filter(([text]) => text);
    let lines = wrapped(set, 1);
    for (let scale = 0.95; scale > 0.5 && heightOf(lines) > bottom - top; scale -= 0.05) lines = wrapped(set, scale);
    let y = (top + bottom - heightOf(lines)) / 2;
    for (const [line, style] of lines) {
      write(line, y + style.size, style);
      y += style.size * LEADING;
    }
  }

  const name = textOf(settings.business_name);
  const place = [settings.city, stateName(Number(settings.state))].filter(Boolean).join(", ");
  const phone = textOf(settings.business_phone);
  const details = [
    settings.business_address,
    [place, settings.pincode].filter(Boolean).join(" - "),
    phone && `Contact: ${phone}`,
  ];
  writeBlock(HEADING, [
    [name, { size: cardNameSize(name), bold: true, besideLogo: true }],
    ...details.map((line): Line => [textOf(line), { size: 11, besideLogo: true }]),
  ]);
  writeBlock(NAME, [[textOf(member.member_name), { size: 16, bold: true }]]);
  write(number, 300, { size: 13 });
  write("Scan the QR code for membership details.", 423, { size: 11 });
  return canvas.encode("png");
}
