import { api } from "../../bridge.ts";

/** A picture on the web as a data URL, fetched by the back end; any other source, or one that fails, as it is. */
export async function inlineRemoteImage(source: string): Promise<string> {
  if (!/^https?:\/\//i.test(source)) return source;
  return (await api.fetchRemoteImage({ url: source }).catch(() => null)) || source;
}
