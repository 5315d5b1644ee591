/*
 * Registers the invoice fonts on loading, before a writer can be called, and runs a writer by its
 * name with a list of arguments.
 */
import { registerInvoiceFonts } from "../blocks/fonts.ts";
import { writeTheme2Pdf } from "../layouts/theme2/Theme2.tsx";
import { writeInvoicePdf } from "../themes/writeInvoicePdf.tsx";

registerInvoiceFonts();

export const writers = { writeInvoicePdf, writeTheme2Pdf };
export type Writers = typeof writers;
export type WriterRequest = Parameters<Writers[keyof Writers]>;

export const write = (writer: keyof Writers, request: WriterRequest): Promise<Blob> =>
  Reflect.apply(writers[writer], null, request);
