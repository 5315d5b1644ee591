/*
 * Draws a training plan as a PDF, from the top of the page downwards. The current page and the
 * height `y` are shared by the inner functions: one turns the page when the next piece does not
 * fit, the other writes a row of wrapped columns and moves `y` on. Title and type come first, then
 * each day's heading band with its items below.
 */
import { editions } from "#shared/editions.ts";
import type { TrainingPlanGraph } from "#shared/records/index.ts";
import { band, MUTED, PAGE, RULE, startDocument, type TextStyle, wrap, write } from "../files/pdfPages.ts";

const COLOUR = editions.vestramolin.brandColor;
const LINE_HEIGHT = 14;
const DAY_HEIGHT = 22;
const PADDING = 5;

const dayHeading = { x: PAGE.left + 6, width: 503, size: 10.5, bold: true, colour: "#ffffff" };
const nameColumn = { x: PAGE.left + 6, width: 150, size: 9.5, bold: true };
/**
 * Ends at 170 + 339 = 509 from the left margin, just where the day heading ends (6 + 503). The
 * name column stops at 156, which leaves a gap of 14.
 */
const descriptionColumn = { x: PAGE.left + 170, width: 339, size: 9.5 };

const typeNames = { diet: "Diet plan", workout: "Workout plan" };

/** A plan's days and items. Long texts wrap, and run on over as many pages as they take. */
export function drawPlan({ title, type, plan_days = [] }: TrainingPlanGraph, businessName: string): Buffer {
  const pdf = startDocument(title ?? "", businessName);
  let page = pdf.turnPage();
  let y = PAGE.top;

  function makeRoom(height: number): void {
    // A piece that ends exactly at the bottom still fits.
    if (y + height <= PAGE.bottom) return;
    page = pdf.turnPage();
    y = PAGE.top;
  }

  function drawLines(cells: [text: string | null, style: TextStyle & { x: number }][], height = LINE_HEIGHT): void {
    const columns = cells.map(([text, style]) => ({ style, lines: wrap(page, text ?? "", style) }));
    const count = Math.max(...columns.map(({ lines }) => lines.length));
    // Room is made for each line and not for the whole row, so a long description can run over
    // several pages. A column with fewer lines writes empty text.
    for (let line = 0; line < count; line++) {
      makeRoom(height);
      for (const { style, lines } of columns) write(page, lines[line] ?? "", style.x, y + height * 0.75, style);
      y += height;
    }
  }

  drawLines([[title, { x: PAGE.left, size: 18, bold: true, colour: COLOUR }]], 24);
  drawLines([[type && typeNames[type], { x: PAGE.left, size: 10, colour: MUTED }]]);

  for (const [index, { day_title, training_plan_items = [] }] of plan_days.entries()) {
    y += 14;
    // An untitled day is named by its place, so the second becomes "Day 2". A long title gets one
    // band for each wrapped line.
    for (const line of wrap(page, day_title || `Day ${index + 1}`, dayHeading)) {
      // A day's title never stands alone at the foot of a page.
      makeRoom(DAY_HEIGHT + PADDING + LINE_HEIGHT);
      band(page, COLOUR, y, DAY_HEIGHT);
      write(page, line, dayHeading.x, y + 15, dayHeading);
      y += DAY_HEIGHT;
    }
    for (const { name, description } of training_plan_items) {
      y += PADDING;
      drawLines([
        [name, nameColumn],
        [description || "-", descriptionColumn],
      ]);
      y += PADDING;
      band(page, RULE, y, 0.5);
    }
  }
  return pdf.finish();
}
