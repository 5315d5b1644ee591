/*
 * Draws a statement with two overlong names and reads the text back from the PDF to check its
 * proportions.
 */
import { expect, test } from "vitest";
import { pdfPages } from "#testing/pdfPages.ts";
import { drawStatement } from "./statementPdf.ts";

test("long names wrap, and are not squeezed into one line", async () => {
  const name = "Sri Venkateswara Agro Industries and Hardware Supplies Private Limited";
  const [page] = await pdfPages(
    drawStatement({
      business: [name, "118, Cross Cut Road"],
      party: [name, "14, Station Road"],
      start: "2026-04-01",
      end: "2026-04-30",
      lines: [],
      colour: "#000000",
    }),
  );
  const items =
    (await page?.getTextContent())?.items.flatMap((item) => ("str" in item && item.str.trim() ? item : [])) ?? [];
  // The first and fourth numbers of a transform scale the text across and up. Squeezed text would
  // have them differ.
  expect(items.filter(({ transform: [across, , , up] }) => across !== up)).toEqual([]);
});
