import type { InputEvent } from "react";

/** The letters that were typed last. */
let letters = "";

/** Whether a key says nothing of a figure, like the point of "Rs.", which would become the decimal one. */
export function isNoFigure(key: string): boolean {
  const isOfRupees = key === "." && /(rs|रु|ரூ)$/i.test(letters);
  const isLetter = /^[\p{L}\p{M}]+$/u.test(key);
  letters = isLetter ? letters + key : "";
  return isOfRupees || isLetter || /^[^\d.,]$/.test(key);
}

/** Leaves such a key out. The fields would drop it themselves, but with the mark on the figure that is typed over. */
export function typeFigure(event: InputEvent): void {
  if (isNoFigure(event.data)) event.preventDefault();
}
