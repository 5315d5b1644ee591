/** The terminal number under which the server makes records itself. No device gets it. */
export const SERVER_TERMINAL = 100;

/** What the packaged page names as its origin. No page of the web can. */
export const PACKAGED_PAGE_ORIGIN = "file://";
