import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import type * as Canvas from "@napi-rs/canvas";
import { indianScripts, notoFontFile } from "#shared/printing/alphabets.ts";

/** Noto Sans has ₹ and Devanagari; the other scripts fall through to their own families. */
const scriptFonts = indianScripts
  .filter((script) => script !== "Devanagari")
  .map((script) => [`Statement ${script}`, notoFontFile(script, "400Regular")] as const);
const fontFiles = new Map([
  ["Statement Regular", notoFontFile("Devanagari", "400Regular")],
  ["Statement Bold", notoFontFile("Devanagari", "700Bold")],
  ...scriptFonts,
]);
const FALLBACKS = scriptFonts.map(([family]) => `"${family}"`).join(", ");

/** Loaded with the first drawing: at start it would cost every user time and some 40 MB. */
export function loadCanvas(): typeof Canvas {
  const require = createRequire(import.meta.url);
  const canvas: typeof Canvas = require("@napi-rs/canvas");
  const { GlobalFonts } = canvas;
  for (const [family, file] of fontFiles) {
    // Read here, since native code cannot open a path inside the packaged program's archive.
    if (!GlobalFonts.has(family)) GlobalFonts.register(readFileSync(require.resolve(file)), family);
  }
  return canvas;
}

/** The value of a context's `font`. */
export const fontOf = (size: number, bold?: boolean) =>
  `${size}px "Statement ${bold ? "Bold" : "Regular"}", ${FALLBACKS}`;
