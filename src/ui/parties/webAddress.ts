/** An address that the server has given, when it is one of the web; any other kind could run code or read a file. */
export function webAddress(address: unknown): URL | null {
  const url = typeof address === "string" ? URL.parse(address) : null;
  return url?.protocol === "http:" || url?.protocol === "https:" ? url : null;
}
