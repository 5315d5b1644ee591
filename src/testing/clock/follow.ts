// Loaded into each process of a test, ahead of its own code.
import { readFileSync } from "node:fs";
import { shiftDate } from "./shiftDate.ts";

const { TIME_SHIFT, TIME_SHIFT_FILE } = process.env;
shiftDate(() => Number(TIME_SHIFT_FILE ? readFileSync(TIME_SHIFT_FILE, "utf8") : TIME_SHIFT));
