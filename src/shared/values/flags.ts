/** Whether a setting or column is switched on. Flags arrive as booleans, numbers or text. */
export function isFlagOn(value: unknown): boolean {
  return value === true || value === 1 || value === "1" || value === "true";
}

/** For switches that are on until someone turns them off, such as `gst_enable`. */
export function isFlagOnByDefault(value: unknown): boolean {
  return value === undefined || value === null || value === "" || isFlagOn(value);
}
