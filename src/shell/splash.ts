/*
 * Builds the opening screen as one string of styles and markup, coloured and titled from the
 * edition's entry.
 */
import { editions, type Flavor } from "#shared/editions.ts";

/** The splash of both hosts: the edition's logo above a loader, filling its window. */
export function splashMarkup(flavor: Flavor, logoUrl: string): string {
  const { title, brandColor } = editions[flavor];
  // The moving bar is 40 of 100 pixels wide, and its position is a percentage of the 60 left over:
  // it runs from -42 to 102 pixels, out of sight at both ends.
  return `
    <style>
      .splash { position: fixed; inset: 0; z-index: 2147483647; display: grid; place-content: center;
        justify-items: center; gap: 20px; background: #fff; color: ${brandColor}; }
      .splash-loader { width: 100px; height: 4px; border-radius: 2px; animation: splash 1.1s linear infinite;
        background: linear-gradient(currentColor 0 0) 0 / 40% no-repeat #e5e9f2; }
      @keyframes splash { from { background-position: -70%; } to { background-position: 170%; } }
    </style>
    <div class="splash">
      <img src="${logoUrl}" alt="${title}" width="500">
      <div class="splash-loader" role="progressbar" aria-label="Starting"></div>
    </div>`;
}
