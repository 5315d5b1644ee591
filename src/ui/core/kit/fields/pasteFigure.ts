import type { ClipboardEvent } from "react";
import { plainFigure } from "#shared/money.ts";

/** Takes a copied amount as its figure alone. The library would make 150000 of "Rs.1500.00", keeping the first point. */
export function pasteFigure(event: ClipboardEvent<HTMLInputElement>): void {
  const figure = plainFigure(event.clipboardData.getData("text"));
  if (!/^-?(\d+\.?\d*|\.\d+)$/.test(figure)) return;
  event.preventDefault();
  event.stopPropagation();
  // As if it were typed, so that the selection is replaced and the field hears of it.
  document.execCommand("insertText", false, figure);
}
