/** The page's own fonts come last, for the scripts that the system's may lack. */
const FAMILIES = `"Segoe UI", Arial, "Noto Sans", "Noto Sans Tamil", "Noto Sans Indic", sans-serif`;

export const labelFont = (pixels: number, weight: number) => `${weight} ${pixels}px ${FAMILIES}`;

let ruler: OffscreenCanvasRenderingContext2D | null;

export function textWidth(text: string, font: string): number {
  ruler ??= new OffscreenCanvas(1, 1).getContext("2d");
  if (!ruler) throw new Error("Text cannot be measured");
  ruler.font = font;
  return ruler.measureText(text).width;
}

/** A canvas does not wait for a font that the page has not used yet. */
export function loadLabelFonts(text: string): Promise<unknown> {
  return Promise.all([400, 700].map((weight) => document.fonts.load(labelFont(10, weight), ` ${text}`)));
}
