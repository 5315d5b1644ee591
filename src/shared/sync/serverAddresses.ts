// Each terminal may know the server by another address, and that address changes with the server's settings. So what is
// stored of the server's own addresses counts by its path alone.

/** The path of a file that our server keeps for a business. */
export const filePath = (tenantId: number, name: string) => `/files/${tenantId}/${name}`;

/** The address of a stored file of the business on this server, whatever server it names. Any other one stays as it is. */
export function fileAddressOn(serverUrl: string, tenantId: number, address: string): string {
  const path = URL.parse(address)?.pathname;
  return path?.startsWith(filePath(tenantId, "")) ? new URL(path, serverUrl).href : address;
}

/** Whether an address begins on the machine that opens it, so that it leads nowhere from any other. */
export const isOnThisMachine = (address: string) =>
  /^https?:\/\/(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/.test(URL.parse(address)?.origin ?? "");

/** What the packaged page names as its origin. No page of the web can. */
export const PACKAGED_PAGE_ORIGIN = "file://";
