import { Font } from "@react-pdf/renderer";

type LoadedFont = NonNullable<ReturnType<typeof Font.getFont>["data"]>;

const mended = new WeakSet<LoadedFont>();

/**
 * The kit scales a glyph's offset twice, so that the signs of a conjunct land on the next letter. It keeps advances
 * right: each offset is therefore handed to it as a step back before the glyph and a step forward after it.
 */
function placeMarksByAdvance(font: LoadedFont): void {
  if (mended.has(font)) return;
  mended.add(font);
  const { layout } = font;
  font.layout = (...request: unknown[]) => {
    const run: ReturnType<typeof layout> = Reflect.apply(layout, font, request);
    for (const [index, position] of run.positions.entries()) {
      const before = run.positions[index - 1];
      if (!before) continue;
      before.xAdvance += position.xOffset;
      position.xAdvance -= position.xOffset;
      position.xOffset = 0;
    }
    return run;
  };
}

/** Loads a registered family, and makes it set its vowel signs where they belong. */
export async function loadWithMarks(fontFamily: string): Promise<void> {
  for (const fontWeight of [400, 700]) {
    const face = Font.getFont({ fontFamily, fontWeight });
    await face.load();
    if (face.data) placeMarksByAdvance(face.data);
  }
}
