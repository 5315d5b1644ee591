export const editions = {
  zentrova: { title: "Zentrova", code: "zt", brandColor: "#0050D5" },
  vestramolin: { title: "Vestramolin", code: "vm", brandColor: "#1a237e" },
} as const;

/** `zentrova` is the billing edition, `vestramolin` the fitness-club edition. */
export type Flavor = keyof typeof editions;

/** No name means the club edition; a name that is not known means the billing edition. */
export function toFlavor(name: string | null | undefined): Flavor {
  return !name || name === "vestramolin" ? "vestramolin" : "zentrova";
}

/** The name by which the operating system knows an edition. */
export const appIdOf = (flavor: Flavor) => `com.vorn.${flavor}`;
