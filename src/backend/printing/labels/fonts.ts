/*
 * Lists bundled fonts by script and reads their files. The family list names the system's fonts
 * first, so bundled ones only fill in missing characters. Files are resolved as package paths from
 * this module, not from the working directory.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";

/** For what the system's fonts may lack. Noto Sans has ₹ and Devanagari. */
export const bundledFonts = [
  { family: "Label Noto", script: /\p{Script=Devanagari}/u, file: "noto-sans/600SemiBold/NotoSans_600SemiBold.ttf" },
  {
    family: "Label Tamil",
    script: /\p{Script=Tamil}/u,
    file: "noto-sans-tamil/600SemiBold/NotoSansTamil_600SemiBold.ttf",
  },
];

export const LABEL_FONT_FAMILY = `"Segoe UI", Arial, ${bundledFonts.map(({ family }) => `"${family}"`).join(", ")}`;

export function readFont({ file }: { file: string }): Buffer {
  return readFileSync(createRequire(import.meta.url).resolve(`@expo-google-fonts/${file}`));
}
