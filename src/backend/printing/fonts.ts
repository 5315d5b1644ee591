import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { type IndianScript, indianScripts, notoFontFile, scriptsIn } from "#shared/printing/alphabets.ts";

export const familyOf = (script: IndianScript) => `Bundled ${script}`;

const quoted = (scripts: readonly IndianScript[]) => scripts.map((script) => `"${familyOf(script)}"`);

export const LABEL_SYSTEM_FONTS = `"Segoe UI", Arial`;

/** For a canvas. The bundled fonts bring what the system's may lack, ₹ among it. */
export const LABEL_FONT_FAMILY = [LABEL_SYSTEM_FONTS, ...quoted(indianScripts)].join(", ");

export function readFont(script: IndianScript): Buffer {
  return readFileSync(createRequire(import.meta.url).resolve(notoFontFile(script, "600SemiBold")));
}

/**
 * The style rules that embed the fonts of the scripts in a page's markup, and the page's list of families. The embedded
 * ones lead it, held to their own letters: as mere fallbacks they load too late for the first lines that need them.
 */
export function embedFonts(markup: string, systemFonts: string): { faces: string; fontFamily: string } {
  const scripts = scriptsIn(markup);
  const face = (script: IndianScript) => `@font-face {
    font-family: "${familyOf(script)}"; font-weight: 400 700; unicode-range: U+0900-0D7F, U+200C-200D;
    src: url(data:font/ttf;base64,${readFont(script).toString("base64")});
  }`;
  return { faces: scripts.map(face).join(" "), fontFamily: [...quoted(scripts), systemFonts].join(", ") };
}
