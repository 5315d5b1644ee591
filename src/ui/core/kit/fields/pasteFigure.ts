import type { ClipboardEvent } from "react";

/** The figure of a copied text such as "Rs. 1,500.00 only". One that holds several has none. */
function figureOf(text: string): string | undefined {
  const [figure, another] = text.match(/-?(\d[\d,]*\.?\d*|(?<![\p{L}\p{M}])\.\d+)/gu) ?? [];
  return another ? undefined : figure?.replaceAll(",", "");
}

/** Takes a copied amount as its figure alone. The library would make 150000 of "Rs.1500.00", keeping the first point. */
export function pasteFigure(event: ClipboardEvent<HTMLInputElement>): void {
  event.preventDefault();
  event.stopPropagation();
  const figure = figureOf(event.clipboardData.getData("text"));
  // As if it were typed, so that the selection is replaced and the field hears of it.
  if (figure) document.execCommand("insertText", false, figure);
}
