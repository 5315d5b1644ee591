import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { type IndianScript, indianScripts, notoFontFile, scriptsIn } from "#shared/scripts.ts";

export const familyOf = (script: IndianScript) => `Bundled ${script}`;

/** For what the system's fonts may lack: the end of a list of families. */
export const BUNDLED_FAMILIES = indianScripts.map((script) => `"${familyOf(script)}"`).join(", ");

export const LABEL_FONT_FAMILY = `"Segoe UI", Arial, ${BUNDLED_FAMILIES}`;

export function readFont(script: IndianScript): Buffer {
  return readFileSync(createRequire(import.meta.url).resolve(notoFontFile(script, "600SemiBold")));
}

/** The style rules that embed the fonts of the scripts in a page's markup. Empty when it has none. */
export function fontFacesFor(markup: string): string {
  const face = (script: IndianScript) => {
    const source = `data:font/ttf;base64,${readFont(script).toString("base64")}`;
    return `@font-face { font-family: "${familyOf(script)}"; font-weight: 400 700; src: url(${source}); }`;
  };
  return scriptsIn(markup).map(face).join(" ");
}
