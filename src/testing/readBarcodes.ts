/*
 * Hands the barcode reader its WebAssembly from the installed package while this module loads, so
 * before an importer can call `readBarcodes`.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { prepareZXingModule } from "zxing-wasm/reader";

// The library would otherwise download its decoder.
const decoder = readFileSync(createRequire(import.meta.url).resolve("zxing-wasm/reader/zxing_reader.wasm"));
prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(decoder).buffer } });

export { readBarcodes } from "zxing-wasm/reader";
