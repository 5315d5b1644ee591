import { writeFile } from "node:fs/promises";
import { createCanvas, loadImage } from "@napi-rs/canvas";
import { originalOnly } from "#ui/invoices/copies/printPreferences.ts";
import { previewSampleVoucher } from "#ui/invoices/model/previewSampleVoucher.ts";
import { pagePng } from "../pdfPages.ts";
import { invoicePages } from "./pdfKit.ts";
import { sampleSettings } from "./samples.ts";

// In the order of the theme numbers.
const names = ["general", "advance", "tally", "minimalist", "elegant", "modern", "professional"];
const SIDE = 200;

/** Writes the top of each theme's sample invoice into the gallery's folder. */
export async function drawThumbnails(): Promise<void> {
  for (const [index, name] of names.entries()) {
    const settings = { ...sampleSettings, invoice_theme: index + 1 };
    const [page] = await invoicePages({ voucher: previewSampleVoucher, settings }, originalOnly);
    if (!page) throw new Error(`The theme ${name} drew no page`);
    // Drawn large and scaled down, so that the rules come out as fine as they print.
    const picture = await loadImage(await pagePng(page, SIDE * 4));
    const canvas = createCanvas(SIDE, SIDE);
    const context = canvas.getContext("2d");
    context.imageSmoothingQuality = "high";
    context.drawImage(picture, 0, 0, picture.width, picture.width, 0, 0, SIDE, SIDE);
    await writeFile(`src/ui/settings/invoiceThemes/thumbnails/${name}.png`, await canvas.encode("png"));
  }
}
