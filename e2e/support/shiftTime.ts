// Loaded into each program of a test that has a clock of its own: see clock.ts.
import { readFileSync } from "node:fs";

const trueNow = Date.now;
const now = () => trueNow() + Number(readFileSync(String(process.env.TIME_SHIFT_FILE), "utf8"));

Date.now = now;
globalThis.Date = new Proxy(Date, {
  construct: (target, args, subclass) => Reflect.construct(target, args.length > 0 ? args : [now()], subclass),
});
