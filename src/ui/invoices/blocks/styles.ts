import type { Styles } from "@react-pdf/renderer";

export type Style = Styles[string];

/** A size with its leading: the kit inherits a line height as a length, not as a ratio. */
export const sized = (fontSize: number): Style => ({ fontSize, lineHeight: 1.28 });

export const rule = (color = "#000", width = 1) => `${width} solid ${color}`;

export const bold: Style = { fontWeight: 700 };
export const row: Style = { flexDirection: "row" };
export const spread: Style = { flexDirection: "row", justifyContent: "space-between", columnGap: 16 };
export const smallPrint: Style = { ...sized(8), color: "#444" };

/** A column that takes its share of the row whatever it holds. */
export const share = (weight = 1): Style => ({ flexGrow: weight, flexShrink: 1, flexBasis: 0 });
