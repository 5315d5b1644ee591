/** Both channels carry JSON text, so that the page sees the same data as in the browser host. */
export const REQUEST_CHANNEL = "bridge:request";
export const EVENT_CHANNEL = "bridge:event";

/** A notice to be drawn over the page, or the id of one to be withdrawn. */
export const NOTICE_CHANNEL = "host:notice";

/** Leads the page's `envVars` among the renderer's arguments. */
export const ENV_VARS_ARGUMENT = "--bridge-env=";
