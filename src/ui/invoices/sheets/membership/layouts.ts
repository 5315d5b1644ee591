import type { LayoutFlag } from "../layoutChoice.ts";

/** How the layouts of a membership's bill differ. */
export interface MembershipLayout {
  flag: LayoutFlag;
  title: string;
  /** A grid of rules with a table of the taxes, or open columns with a band of facts and a list of totals. */
  look: "ruled" | "open";
  logo: { w: number; h: number };
  /** Taxes, cess and discount follow the lines as rows of their own, and the tax table ends in a total. */
  hasTaxRows?: boolean;
  /** Empty rows under the lines. */
  fillers: number;
}

export const membershipLayouts: [MembershipLayout, ...MembershipLayout[]] = [
  { flag: "invoice_1", title: "Default", look: "ruled", logo: { w: 120, h: 100 }, fillers: 6 },
  { flag: "invoice_2", title: "Theme1", look: "open", logo: { w: 120, h: 80 }, fillers: 5 },
  { flag: "invoice_3", title: "Theme2", look: "ruled", logo: { w: 100, h: 80 }, hasTaxRows: true, fillers: 5 },
];
