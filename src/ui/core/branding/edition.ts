/*
 * Settles once, while the module loads, which edition runs. The flavor from the bridge's
 * environment picks the branding entry, and `applyBranding` writes its title, colour and icon into
 * a document. The bridge must therefore be on the window before the first import, or the fallbacks
 * stay for the life of the page.
 */
import type { EnvVars } from "#shared/bridge/table.ts";
import { editions, toFlavor } from "#shared/editions.ts";
import { bridge } from "../bridge.ts";
import vestramolinLogo from "./vestramolin-logo.svg";
import vestramolinMark from "./vestramolin-mark.svg";
import zentrovaLogo from "./zentrova-logo.svg";
import zentrovaMark from "./zentrova-mark.svg";

const env: EnvVars = bridge.envVars ?? {};

export const appEnv = { URL: env.apiUrl ?? "", MY_ACC_APP_URL: env.myAccAppUrl ?? "", FLAVOR: env.flavor };

/** The running edition; it never changes while the page lives. */
export const flavor = toFlavor(appEnv.FLAVOR);

/** `logo` is the square mark, `appLogo` the mark with the name beside it. */
const editionBranding = {
  zentrova: { ...editions.zentrova, logo: zentrovaMark, appLogo: zentrovaLogo, homePath: "/dashboard/sales" },
  vestramolin: {
    ...editions.vestramolin,
    logo: vestramolinMark,
    appLogo: vestramolinLogo,
    homePath: "/dashboard/subscription",
  },
};

export const edition = editionBranding[flavor];

/**
 * Keyed by flavor like the branding, but not narrowed to the running edition: the reader picks the
 * entry.
 */
export const editionLinks = {
  zentrova: { support: "https://zentrova.example/support", privacy: "https://zentrova.example/privacy" },
  vestramolin: { support: "https://vestramolin.example/support", privacy: "https://vestramolin.example/privacy" },
};

export function applyBranding(page: Document): void {
  page.title = edition.title;
  page.documentElement.style.setProperty("--brand-color", edition.brandColor);
  // Each call appends another link, so this is meant to run once per document.
  page.head.append(Object.assign(page.createElement("link"), { rel: "icon", href: edition.logo }));
}
