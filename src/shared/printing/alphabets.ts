/** The Indian scripts for which a font is bundled. Devanagari comes with Noto Sans itself, as does ₹. */
export const indianScripts = [
  "Devanagari",
  "Tamil",
  "Bengali",
  "Gujarati",
  "Gurmukhi",
  "Kannada",
  "Malayalam",
  "Oriya",
  "Telugu",
] as const;

export type IndianScript = (typeof indianScripts)[number];

export function scriptsIn(text: string): IndianScript[] {
  return indianScripts.filter((script) => new RegExp(`\\p{Script=${script}}`, "u").test(text));
}

/** A script's font, as a path for the module resolver. */
export function notoFontFile(script: IndianScript, weight: "400Regular" | "600SemiBold" | "700Bold"): string {
  const [folder, name] = script === "Devanagari" ? ["", ""] : [`-${script.toLowerCase()}`, script];
  return `@expo-google-fonts/noto-sans${folder}/${weight}/NotoSans${name}_${weight}.ttf`;
}
