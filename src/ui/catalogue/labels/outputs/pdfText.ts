/*
 * Measures and draws text on a jsPDF page, with positions in millimetres and font sizes in points.
 * Each string is either set in Helvetica or painted on a canvas and placed as an image. Measuring
 * and drawing make that choice by the same test, so a line that was wrapped to a width also keeps
 * to it when drawn.
 */
import type { jsPDF } from "jspdf";
import { labelFont, textWidth } from "../labelFont.ts";

export interface TextStyle {
  points: number;
  bold?: boolean;
}

const MM_PER_POINT = 25.4 / 72;
const PIXELS_PER_MM = 24;

/** Helvetica has no other letters, and the PDF writer cannot shape Indian scripts: such lines go in as pictures. */
const isLatin = (text: string) => /^[ -~\xA0-\xFF]*$/.test(text);

/**
 * Type of 8 points is 2.82 mm high, which makes about 68 canvas pixels.
 */
const canvasFont = ({ points, bold }: TextStyle) => labelFont(points * MM_PER_POINT * PIXELS_PER_MM, bold ? 700 : 400);

function setFont(pdf: jsPDF, { points, bold }: TextStyle): jsPDF {
  return pdf.setFont("helvetica", bold ? "bold" : "normal").setFontSize(points);
}

/** Measures in millimetres. */
export const measurer = (pdf: jsPDF, style: TextStyle) => (text: string) =>
  isLatin(text) ? setFont(pdf, style).getTextWidth(text) : textWidth(text, canvasFont(style)) / PIXELS_PER_MM;

interface Place {
  /** The middle of the baseline. */
  x: number;
  y: number;
  /** Reads from the bottom up. */
  upright?: boolean;
}

function drawAsPicture(pdf: jsPDF, text: string, style: TextStyle, { x, y, upright }: Place): void {
  const size = style.points * MM_PER_POINT;
  // The picture is one type size longer than the text, half at either end, and reaches 1.3 sizes
  // above the baseline and 0.6 below, so that marks above and below the letters are not cut off.
  const [length, ascent, thickness] = [measurer(pdf, style)(text) + size, 1.3 * size, 1.9 * size];
  const box = upright
    ? { x: x - ascent, y: y - length / 2, width: thickness, height: length }
    : { x: x - length / 2, y: y - ascent, width: length, height: thickness };

  const canvas = document.createElement("canvas");
  canvas.width = box.width * PIXELS_PER_MM;
  canvas.height = box.height * PIXELS_PER_MM;
  const context = canvas.getContext("2d", { willReadFrequently: true });
  if (!context) throw new Error("Text cannot be drawn");
  // The origin moves to the middle of the baseline before the turn, so the same centred call
  // serves both directions.
  context.translate((x - box.x) * PIXELS_PER_MM, (y - box.y) * PIXELS_PER_MM);
  if (upright) context.rotate(-Math.PI / 2);
  context.font = canvasFont(style);
  context.textAlign = "center";
  context.fillText(text, 0, 0);
  // Under one alias, the picture is stored once for all copies.
  pdf.addImage({
    ...box,
    imageData: canvas,
    format: "PNG",
    alias: JSON.stringify([text, style, upright]),
    compression: "FAST",
  });
}

export function drawText(pdf: jsPDF, text: string, style: TextStyle, place: Place): void {
  const { x, y, upright } = place;
  if (!isLatin(text)) drawAsPicture(pdf, text, style, place);
  else if (upright) setFont(pdf, style).text(text, x, y + pdf.getTextWidth(text) / 2, { angle: 90 });
  else setFont(pdf, style).text(text, x, y, { align: "center" });
}
