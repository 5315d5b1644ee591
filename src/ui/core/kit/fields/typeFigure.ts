import type { InputEvent } from "react";

/** The letters that were typed last, where the figure begins. */
let letters = "";

/** Whether a key says nothing of a figure, like the point of "Rs.", which would become the decimal one. */
function isNoFigure(key: string, field: HTMLInputElement): boolean {
  const isOfRupees = key === "." && /^(rs|रु|ரூ)$/i.test(letters);
  const isLetter = /^[\p{L}\p{M}]+$/u.test(key);
  letters = isLetter && field.selectionStart === 0 ? letters + key : "";
  return isOfRupees || isLetter || /^[^\d.,\s]$/.test(key);
}

/** Leaves such a key out. The fields would drop it themselves, but with the mark on the figure that is typed over. */
export function typeFigure(event: InputEvent<HTMLInputElement>): void {
  if (isNoFigure(event.data, event.currentTarget)) event.preventDefault();
}
