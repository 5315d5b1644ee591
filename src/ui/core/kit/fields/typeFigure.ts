import type { InputEvent } from "react";

/** The field whose last key was a letter. */
let lettered: HTMLInputElement | null = null;

/** Leaves the "Rs." out that is typed before an amount. Its point would else become the decimal one. */
export function typeFigure(event: InputEvent<HTMLInputElement>): void {
  const { data, currentTarget } = event;
  const isLetter = /^\p{L}$/u.test(data);
  if (isLetter || (data === "." && lettered === currentTarget)) event.preventDefault();
  lettered = isLetter ? currentTarget : null;
}
