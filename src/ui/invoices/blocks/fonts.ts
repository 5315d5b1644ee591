import notoRegular from "@expo-google-fonts/noto-sans/400Regular/NotoSans_400Regular.ttf?url";
import notoBold from "@expo-google-fonts/noto-sans/700Bold/NotoSans_700Bold.ttf?url";
import tamilRegular from "@expo-google-fonts/noto-sans-tamil/400Regular/NotoSansTamil_400Regular.ttf?url";
import tamilBold from "@expo-google-fonts/noto-sans-tamil/700Bold/NotoSansTamil_700Bold.ttf?url";
import sourceRegular from "@expo-google-fonts/source-sans-3/400Regular/SourceSans3_400Regular.ttf?url";
import sourceBold from "@expo-google-fonts/source-sans-3/700Bold/SourceSans3_700Bold.ttf?url";
import sourceBoldItalic from "@expo-google-fonts/source-sans-3/700Bold_Italic/SourceSans3_700Bold_Italic.ttf?url";
import { Font } from "@react-pdf/renderer";

// A character is set in the first family that has it: Noto Sans brings Devanagari.
const families = {
  "Source Sans 3": { regular: sourceRegular, bold: sourceBold, boldItalic: sourceBoldItalic },
  "Noto Sans": { regular: notoRegular, bold: notoBold, boldItalic: notoBold },
  "Noto Sans Tamil": { regular: tamilRegular, bold: tamilBold, boldItalic: tamilBold },
};

export const fontFamily = Object.keys(families);

/** Words stay whole. A long code may break anywhere, and without a hyphen, which would read as a part of it. */
function breakPoints(word: string) {
  const isLongCode = /^[!-~]{17,}$/.test(word) && (word.length > 22 || /[\d@_/]/.test(word));
  return (isLongCode ? [...word] : [word]).map((string) => ({ string, hyphen: null }));
}

/** Called once before the first document. `locate` turns an asset's address into what the kit can open here. */
export function registerInvoiceFonts(locate = (address: string) => address): void {
  for (const [family, faces] of Object.entries(families)) {
    Font.register({
      family,
      fonts: [
        { src: locate(faces.regular) },
        { src: locate(faces.bold), fontWeight: 700 },
        { src: locate(faces.boldItalic), fontWeight: 700, fontStyle: "italic" },
      ],
    });
  }
  Font.registerHyphenationCallback(breakPoints);
}
