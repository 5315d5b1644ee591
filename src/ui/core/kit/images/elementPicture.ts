import { dataUrlOf } from "../dataUrl.ts";
import { inlineRemoteImage } from "./remoteImage.ts";

/** A picture's pixels to one of the page. */
export const PICTURE_SCALE = 2;

const SVG = "http://www.w3.org/2000/svg";
const BOLDEST = 700;
const INHERITED = ["color", "font-family", "font-size", "font-weight", "line-height", "text-align"];

const fetchDataUrl = async (address: string | URL) => dataUrlOf(await (await fetch(address)).blob());

/** The page loads a face when it first draws a letter in it, so no other can be needed. */
function isLoaded({ style }: CSSFontFaceRule): boolean {
  const isSame = (descriptor: string, value: string) =>
    [value.replaceAll('"', ""), ""].includes(style.getPropertyValue(descriptor).replaceAll('"', ""));
  return [...document.fonts].some(
    (face) =>
      face.status === "loaded" &&
      isSame("font-family", face.family) &&
      isSame("font-weight", face.weight) &&
      isSame("unicode-range", face.unicodeRange),
  );
}

/** Most of a picture's time goes on its fonts, so it carries only the families and weights that the element asks for. */
function facesFor(element: HTMLElement): CSSFontFaceRule[] {
  const faces = [...document.styleSheets].flatMap(({ cssRules }) =>
    [...cssRules].filter((rule) => rule instanceof CSSFontFaceRule),
  );
  const styles = [element, ...element.querySelectorAll("*")].map((node) => getComputedStyle(node));
  const families = [...new Set(styles.map(({ fontFamily }) => fontFamily))].join();
  const weights = [...new Set(styles.map(({ fontWeight }) => Math.min(BOLDEST, Number(fontWeight))))];
  return faces.filter(isLoaded).filter(({ style }) => {
    const [least = 0, most = least] = (style.getPropertyValue("font-weight") || `0 ${BOLDEST}`).split(" ").map(Number);
    const family = style.getPropertyValue("font-family").replaceAll('"', "");
    return families.includes(family) && weights.some((weight) => least <= weight && weight <= most);
  });
}

async function embeddedFace({ cssText, parentStyleSheet }: CSSFontFaceRule): Promise<string> {
  const address = /url\("(.+?)"\)/.exec(cssText)?.[1] ?? "";
  return cssText.replace(address, await fetchDataUrl(new URL(address, parentStyleSheet?.href ?? location.href)));
}

/** A style sheet as it was written: the browser's text of its rules can lack a shorthand that holds a variable. */
async function sourceOf({ href, ownerNode }: CSSStyleSheet): Promise<string> {
  const source = href ? await (await fetch(href)).text() : (ownerNode?.textContent ?? "");
  return source.replace(/@font-face\s*\{[^}]*\}/g, "");
}

/**
 * A picture waits only for the fonts that its texts begin in. A fallback, such as that of a Tamil name, would be asked
 * for while it is drawn, and that drawing would lack its texts. So the picture gets an unseen letter in every face.
 */
function letterIn({ style }: CSSFontFaceRule): HTMLElement {
  const [, first = "41"] = /U\+(\w+)/.exec(style.getPropertyValue("unicode-range")) ?? [];
  const letter = document.createElement("div");
  letter.textContent = String.fromCodePoint(Number.parseInt(first, 16));
  letter.style.cssText = "position: absolute; top: 0; visibility: hidden";
  letter.style.fontFamily = style.getPropertyValue("font-family");
  letter.style.fontWeight = style.getPropertyValue("font-weight").split(" ")[0] ?? "";
  return letter;
}

/** A picture that cannot be had leaves its place empty. */
async function embedImage(copy: HTMLImageElement, shown: HTMLImageElement | undefined): Promise<void> {
  try {
    copy.src = await fetchDataUrl(await inlineRemoteImage(copy.getAttribute("src") ?? ""));
  } catch {
    copy.style.cssText += `visibility: hidden; display: inline-block; width: ${shown?.width}px; height: ${shown?.height}px`;
  }
}

async function copyOf(element: HTMLElement, width: number): Promise<HTMLElement> {
  const body = document.createElement("body");
  body.append(element.cloneNode(true));
  const shown = element.querySelectorAll("img");
  await Promise.all([...body.querySelectorAll("img")].map((image, index) => embedImage(image, shown[index])));
  const style = getComputedStyle(element);
  for (const name of INHERITED) body.style.setProperty(name, style.getPropertyValue(name));
  // A table's lines take whole pixels of the screen, so its rows lie where they were measured only at the screen's zoom.
  body.style.cssText += `width: ${width}px; background: #fff; zoom: ${devicePixelRatio}`;
  return body;
}

/**
 * A part of the screen as a picture: a copy of it under the page's own style sheets, inside an SVG image, which may
 * fetch nothing. Copying each node's computed style instead takes seconds for a long table.
 */
export async function elementPicture(element: HTMLElement): Promise<HTMLImageElement> {
  await document.fonts.ready;
  const { width, height } = element.getBoundingClientRect();
  const svg = document.createElementNS(SVG, "svg");
  // In the picture the SVG element is the `:root` to which the style sheets refer.
  for (const { name, value } of document.documentElement.attributes) svg.setAttribute(name, value);
  svg.setAttribute("width", String(Math.round(width * PICTURE_SCALE)));
  svg.setAttribute("height", String(Math.round(height * PICTURE_SCALE)));
  svg.setAttribute("viewBox", `0 0 ${width * devicePixelRatio} ${height * devicePixelRatio}`);
  const content = svg.appendChild(document.createElementNS(SVG, "foreignObject"));
  for (const side of ["width", "height"]) content.setAttribute(side, "100%");
  const faces = facesFor(element);
  const [copy, ...styles] = await Promise.all([
    copyOf(element, width),
    ...[...document.styleSheets].map(sourceOf),
    ...faces.map(embeddedFace),
  ]);
  copy.append(...faces.map(letterIn));
  content.append(copy);

  // An imported name may hold control characters, which XML refuses.
  const markup = new XMLSerializer().serializeToString(svg).replace(/[^\t\n\r -\ufffd]/g, "");
  // The fonts are megabytes of text, so they join the markup only in the file.
  const parts = [markup.replace(/<\/svg>$/, ""), "<style><![CDATA[", ...styles, "]]></style></svg>"];
  // From an object URL the picture would taint the canvas, which could then not be read back.
  const src = await dataUrlOf(new Blob(parts, { type: "image/svg+xml" }));
  const picture = Object.assign(new Image(), { src });
  await picture.decode();
  return picture;
}

/** White paper to draw on. It is read back at once, so it is kept off the graphics card. */
export function whiteCanvas(width: number, height: number): CanvasRenderingContext2D {
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const context = canvas.getContext("2d", { willReadFrequently: true });
  if (!context) throw new Error("A page could not be drawn");
  context.fillStyle = "#fff";
  context.fillRect(0, 0, width, height);
  return context;
}

export async function elementCanvas(element: HTMLElement): Promise<HTMLCanvasElement> {
  const picture = await elementPicture(element);
  const paper = whiteCanvas(picture.width, picture.height);
  paper.drawImage(picture, 0, 0);
  return paper.canvas;
}
