/*
 * Draws text and bands on A4 pages and collects them into one PDF. A caller starts a document,
 * takes each page from turnPage, draws on it and ends with finish. Font and colours stay set on a
 * page between calls, so each helper sets what it depends on before drawing or measuring.
 */
import type * as Canvas from "@napi-rs/canvas";
import { A4_POINTS } from "#shared/printing/paper.ts";
import { fontOf, loadCanvas } from "./canvas.ts";

/** In points. */
export const PAGE = { ...A4_POINTS, left: 40, right: 555, top: 56, bottom: 780 };
export const MUTED = "#5f6673";
export const RULE = "#dde1e7";
const INK = "#1a1d23";
const FONT_SIZE = 8.5;
const FULL_WIDTH = PAGE.right - PAGE.left;

export type Page = ReturnType<Canvas.PDFDocument["beginPage"]>;

export interface TextStyle {
  size?: number;
  bold?: boolean;
  colour?: string;
  align?: "left" | "right";
  /** Longer text is narrowed to fit, never cut. */
  width?: number;
}

export function write(page: Page, text: string, x: number, y: number, style: TextStyle = {}): void {
  const { size = FONT_SIZE, bold, colour = INK, align = "left", width = FULL_WIDTH } = style;
  page.font = fontOf(size, bold);
  page.fillStyle = colour;
  page.textAlign = align;
  page.fillText(text, x, y, width);
}

/** Breaks a text between its words into lines of the style's width. */
export function wrap(page: Page, text: string, { size = FONT_SIZE, bold, width = FULL_WIDTH }: TextStyle): string[] {
  page.font = fontOf(size, bold);
  // An empty paragraph splits into one empty word, so a blank line stays a blank line.
  return text.split("\n").flatMap((paragraph) => {
    const lines: string[] = [];
    for (const word of paragraph.trim().split(/\s+/)) {
      const longer = `${lines.at(-1)} ${word}`;
      // The length check comes first because longer begins with "undefined" until there is a line.
      // A word wider than the width gets a line of its own, unbroken.
      if (lines.length > 0 && page.measureText(longer).width <= width) lines[lines.length - 1] = longer;
      else lines.push(word);
    }
    return lines;
  });
}

export function band(page: Page, colour: string, y: number, height: number, left = PAGE.left): void {
  page.fillStyle = colour;
  page.fillRect(left, y, PAGE.right - left, height);
}

/** A document of numbered pages, each with the same line at its foot. `turnPage` also begins the first. */
export function startDocument(title: string, footer: string) {
  const pdf = new (loadCanvas().PDFDocument)({ title });
  let pageNumber = 0;
  return {
    turnPage(): Page {
      if (pageNumber++ > 0) pdf.endPage();
      const page = pdf.beginPage(PAGE.width, PAGE.height);
      // From 40 the footer reaches 500 at most, which leaves 55 points for the page number ending
      // at 555.
      const style = { size: 7.5, colour: MUTED, width: 460 };
      write(page, footer, PAGE.left, 812, style);
      write(page, `Page ${pageNumber}`, PAGE.right, 812, { ...style, align: "right" });
      return page;
    },
    finish(): Buffer {
      // Ends the page that the last turnPage left open, so one must have been begun.
      pdf.endPage();
      return pdf.close();
    },
  };
}
