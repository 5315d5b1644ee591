/*
 * Supplies the look that depends on the edition or on a business: colour variables by flavor, an
 * avatar gradient by list position and initials by name.
 */
import type { CSSProperties } from "react";
import type { Flavor } from "#shared/editions.ts";

/** The colours of the sign-in screens, set as style variables on their root. */
export const editionThemeVars: Record<Flavor, CSSProperties & Record<`--${string}`, string>> = {
  vestramolin: {
    "--primary": "#1a237e",
    "--primary-dark": "#0d1257",
    "--primary-bright": "#283593",
    "--primary-light": "#e8eaf6",
    "--primary-border": "#9fa8da",
    "--primary-alpha": "rgba(26,35,126,0.12)",
    "--primary-shadow": "rgba(26,35,126,0.30)",
  },
  zentrova: {
    "--primary": "#2563eb",
    "--primary-dark": "#1749c0",
    "--primary-bright": "#3b82f6",
    "--primary-light": "#eff6ff",
    "--primary-border": "#93c5fd",
    "--primary-alpha": "rgba(37,99,235,0.12)",
    "--primary-shadow": "rgba(37,99,235,0.30)",
  },
};

/**
 * The first pair needs the variables above set on a parent element.
 */
const avatarColors = [
  "var(--primary), var(--primary-bright)",
  "#0891b2, #0ea5e9",
  "#059669, #10b981",
  "#7c3aed, #a78bfa",
  "#dc2626, #f87171",
];

/**
 * Colours repeat after five: index 5 uses the first pair again.
 */
export const avatarBackground = (index: number) =>
  `linear-gradient(135deg, ${avatarColors[index % avatarColors.length]})`;

/**
 * Blue Lotus Cafe gives BL. A double space yields an empty second word, which the default turns
 * into nothing instead of an error.
 */
export function initialsOf(name: string): string {
  return name
    .split(" ")
    .slice(0, 2)
    .map(([first = ""]) => first.toUpperCase())
    .join("");
}
