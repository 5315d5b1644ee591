import type { PrintOptions } from "../../shell.ts";
import { element, layer } from "./layer.ts";

function printRules({ pageSize, scaleFactor = 100, printBackground }: PrintOptions): string {
  const page = pageSize ? `@page { size: ${pageSize.width / 1000}mm ${pageSize.height / 1000}mm; margin: 0; }` : "";
  return `${page} html { zoom: ${scaleFactor}%; print-color-adjust: ${printBackground ? "exact" : "economy"}; }`;
}

/** The frame of the last print. It stays until the next one, as printing may go on after `print()` has returned. */
let printed: HTMLIFrameElement | undefined;

/** Prints a document from a hidden frame in which no script runs. */
export async function print({ html, options }: { html: string; options: PrintOptions }): Promise<void> {
  const frame = element("iframe", { className: "print-frame", srcdoc: html });
  frame.sandbox.add("allow-same-origin", "allow-modals");
  await new Promise((loaded) => layer.appendChild(frame).addEventListener("load", loaded));
  const view = frame.contentWindow;
  if (!view) throw new Error("The document could not be loaded");
  view.document.body.append(element("style", { textContent: printRules(options) }));
  await new Promise((settled) => setTimeout(settled, options.settleMs));
  printed?.remove();
  printed = frame;
  view.print();
}
