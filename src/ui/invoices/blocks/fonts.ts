import notoRegular from "@expo-google-fonts/noto-sans/400Regular/NotoSans_400Regular.ttf?url";
import notoBold from "@expo-google-fonts/noto-sans/700Bold/NotoSans_700Bold.ttf?url";
import arabicRegular from "@expo-google-fonts/noto-sans-arabic/400Regular/NotoSansArabic_400Regular.ttf?url";
import arabicBold from "@expo-google-fonts/noto-sans-arabic/700Bold/NotoSansArabic_700Bold.ttf?url";
import bengaliRegular from "@expo-google-fonts/noto-sans-bengali/400Regular/NotoSansBengali_400Regular.ttf?url";
import bengaliBold from "@expo-google-fonts/noto-sans-bengali/700Bold/NotoSansBengali_700Bold.ttf?url";
import gujaratiRegular from "@expo-google-fonts/noto-sans-gujarati/400Regular/NotoSansGujarati_400Regular.ttf?url";
import gujaratiBold from "@expo-google-fonts/noto-sans-gujarati/700Bold/NotoSansGujarati_700Bold.ttf?url";
import gurmukhiRegular from "@expo-google-fonts/noto-sans-gurmukhi/400Regular/NotoSansGurmukhi_400Regular.ttf?url";
import gurmukhiBold from "@expo-google-fonts/noto-sans-gurmukhi/700Bold/NotoSansGurmukhi_700Bold.ttf?url";
import kannadaRegular from "@expo-google-fonts/noto-sans-kannada/400Regular/NotoSansKannada_400Regular.ttf?url";
import kannadaBold from "@expo-google-fonts/noto-sans-kannada/700Bold/NotoSansKannada_700Bold.ttf?url";
import malayalamRegular from "@expo-google-fonts/noto-sans-malayalam/400Regular/NotoSansMalayalam_400Regular.ttf?url";
import malayalamBold from "@expo-google-fonts/noto-sans-malayalam/700Bold/NotoSansMalayalam_700Bold.ttf?url";
import oriyaRegular from "@expo-google-fonts/noto-sans-oriya/400Regular/NotoSansOriya_400Regular.ttf?url";
import oriyaBold from "@expo-google-fonts/noto-sans-oriya/700Bold/NotoSansOriya_700Bold.ttf?url";
import tamilRegular from "@expo-google-fonts/noto-sans-tamil/400Regular/NotoSansTamil_400Regular.ttf?url";
import tamilBold from "@expo-google-fonts/noto-sans-tamil/700Bold/NotoSansTamil_700Bold.ttf?url";
import teluguRegular from "@expo-google-fonts/noto-sans-telugu/400Regular/NotoSansTelugu_400Regular.ttf?url";
import teluguBold from "@expo-google-fonts/noto-sans-telugu/700Bold/NotoSansTelugu_700Bold.ttf?url";
import sourceRegular from "@expo-google-fonts/source-sans-3/400Regular/SourceSans3_400Regular.ttf?url";
import sourceBold from "@expo-google-fonts/source-sans-3/700Bold/SourceSans3_700Bold.ttf?url";
import sourceBoldItalic from "@expo-google-fonts/source-sans-3/700Bold_Italic/SourceSans3_700Bold_Italic.ttf?url";
import { Font } from "@react-pdf/renderer";
import { createContext } from "react";
import { type IndianScript, scriptsIn } from "#shared/printing/alphabets.ts";
import { loadWithMarks } from "./markPlacement.ts";

interface Faces {
  regular: string;
  bold: string;
  boldItalic?: string;
}

const latin: Faces = { regular: sourceRegular, bold: sourceBold, boldItalic: sourceBoldItalic };

/** Each is registered under its script's name. */
const scriptFaces: Record<IndianScript, Faces> = {
  Devanagari: { regular: notoRegular, bold: notoBold },
  Tamil: { regular: tamilRegular, bold: tamilBold },
  Bengali: { regular: bengaliRegular, bold: bengaliBold },
  Gujarati: { regular: gujaratiRegular, bold: gujaratiBold },
  Gurmukhi: { regular: gurmukhiRegular, bold: gurmukhiBold },
  Kannada: { regular: kannadaRegular, bold: kannadaBold },
  Malayalam: { regular: malayalamRegular, bold: malayalamBold },
  Oriya: { regular: oriyaRegular, bold: oriyaBold },
  Telugu: { regular: teluguRegular, bold: teluguBold },
};

/** For Urdu, which needs no mending of its marks. */
const arabic: Faces = { regular: arabicRegular, bold: arabicBold };

/** A character is set in the first family that has it. Devanagari's also has the signs and accents that Latin lacks. */
const usualFamilies = ["Latin", "Devanagari"];

export const isUrdu = (text: string) => /\p{Script=Arabic}/u.test(text);

/** The families for a document with this text. Those of other scripts are not fetched. */
export async function loadFontFamilies(text: string): Promise<string[]> {
  const scripts = scriptsIn(text);
  await Promise.all(scripts.map(loadWithMarks));
  return [...new Set([...usualFamilies, ...scripts, ...(isUrdu(text) ? ["Arabic"] : [])])];
}

/** The text without what none of the families has, such as emoji. The kit would set wrong letters in its place. */
export async function withoutUnknownCharacters(text: string, families: string[]): Promise<string> {
  const faces = families.map((fontFamily) => Font.getFont({ fontFamily }));
  await Promise.all(faces.map((face) => face.load()));
  const isKnown = (character: string) =>
    faces.some(({ data }) => data?.hasGlyphForCodePoint(character.codePointAt(0) ?? 0));
  return text.replace(/\P{ASCII}/gu, (character) => (isKnown(character) ? character : ""));
}

/** What the pages of a document are set in. */
export const FontFamilies = createContext(usualFamilies);

/** Words stay whole. A long code may break anywhere, and without a hyphen, which would read as a part of it. */
function breakPoints(word: string) {
  const isLongCode = /^[!-~]{17,}$/.test(word) && (word.length > 22 || /[\d@_/]/.test(word));
  return (isLongCode ? [...word] : [word]).map((string) => ({ string, hyphen: null }));
}

/** Called once before the first document. `locate` turns an asset's address into what the kit can open here. */
export function registerInvoiceFonts(locate = (address: string) => address): void {
  for (const [family, faces] of Object.entries({ Latin: latin, ...scriptFaces, Arabic: arabic })) {
    Font.register({
      family,
      fonts: [
        { src: locate(faces.regular) },
        { src: locate(faces.bold), fontWeight: 700 },
        { src: locate(faces.boldItalic ?? faces.bold), fontWeight: 700, fontStyle: "italic" },
      ],
    });
  }
  Font.registerHyphenationCallback(breakPoints);
}
