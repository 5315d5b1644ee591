export const invoiceThemeIds = {
  STYLISH: 1,
  ADVANCED_GST: 2,
  TALLY: 3,
  MINIMALIST: 4,
  ELEGANT: 5,
  MODERN: 6,
  PROFESSIONAL: 7,
} as const;

export type InvoiceThemeId = (typeof invoiceThemeIds)[keyof typeof invoiceThemeIds];

/** The theme that the setting `invoice_theme` names; Stylish when it names none. */
export function toThemeId(setting: unknown): InvoiceThemeId {
  return Object.values(invoiceThemeIds).find((id) => id === Number(setting)) ?? invoiceThemeIds.STYLISH;
}

interface Palette {
  defaultColorKey: string;
  /** In swatch order. No key occurs in two palettes. */
  colors: Record<string, string>;
}

export const palettes: Partial<Record<InvoiceThemeId, Palette>> = {
  [invoiceThemeIds.MINIMALIST]: {
    defaultColorKey: "minimal_dark_purple",
    colors: {
      minimal_dark_purple: "#4A148C",
      minimal_dark_green: "#1B5E20",
      minimal_dark_grey: "#263238",
      minimal_dark_blue: "#1A237E",
      minimal_dark_orange: "#F57F17",
    },
  },
  [invoiceThemeIds.ELEGANT]: {
    defaultColorKey: "elegant_green",
    colors: {
      elegant_green: "#1B5E20",
      elegant_blue: "#1A237E",
      elegant_purple: "#4A148C",
      elegant_grey: "#3D0301",
      elegant_red: "#8E0000",
    },
  },
  [invoiceThemeIds.MODERN]: {
    defaultColorKey: "modern_indigo",
    colors: {
      modern_indigo: "#1A237E",
      modern_green: "#1B5E20",
      modern_yellow: "#F57F17",
      modern_red: "#8E0000",
      modern_brown: "#4E342E",
    },
  },
  [invoiceThemeIds.PROFESSIONAL]: {
    defaultColorKey: "professional_red",
    colors: {
      professional_red: "#8E0000",
      professional_indigo: "#1A237E",
      professional_grey: "#263238",
      professional_teal: "#1B5E20",
      professional_purple: "#4A148C",
    },
  },
};

const colorsByKey = new Map(Object.values(palettes).flatMap((palette) => Object.entries(palette.colors)));

/** The accent for a key of any palette or a written colour, else the theme's default. Themes without a palette have none. */
export function resolveInvoiceColor(theme: InvoiceThemeId, setting: string | null | undefined): string | undefined {
  const palette = palettes[theme];
  if (!palette) return undefined;
  if (setting && /^#[0-9a-f]{6}$/i.test(setting)) return setting;
  return colorsByKey.get(setting ?? "") ?? palette.colors[palette.defaultColorKey];
}

const TINT_LIGHTNESS = 0.92;

/** The same hue and saturation, very light. */
export function tintColor(color: string | undefined): string {
  if (!color) return "#f0f0f0";
  const channels = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16) / 255);
  const lightness = (Math.max(...channels) + Math.min(...channels)) / 2;
  // At a fixed hue and saturation, a channel's distance from the lightness is proportional to this span.
  const span = (at: number) => 1 - Math.abs(2 * at - 1);
  const scale = span(lightness) > 0 ? span(TINT_LIGHTNESS) / span(lightness) : 0;
  const tinted = channels.map((channel) => Math.round((TINT_LIGHTNESS + (channel - lightness) * scale) * 255));
  return `#${tinted.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`;
}
