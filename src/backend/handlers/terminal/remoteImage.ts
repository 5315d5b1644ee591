import axios from "axios";

const MAX_REDIRECTS = 3;
const MAX_IMAGE_BYTES = 10 * 1024 * 1024;
const TIME_LIMIT_MS = 15_000;

async function download(url: string): Promise<string | null> {
  if (!["http:", "https:"].includes(new URL(url).protocol)) return null;
  const { headers, data } = await axios.get<Buffer>(url, {
    headers: { "User-Agent": "Zentrova" },
    responseType: "arraybuffer",
    maxRedirects: MAX_REDIRECTS,
    maxContentLength: MAX_IMAGE_BYTES,
    // Unlike `timeout`, this also ends a body that trickles.
    signal: AbortSignal.timeout(TIME_LIMIT_MS),
  });
  return `data:${headers["content-type"] || "image/png"};base64,${data.toString("base64")}`;
}

/** An image as a `data:` address that a printed document can embed; null when it cannot be had. */
export async function fetchRemoteImage(args: { url?: string | null } | undefined): Promise<string | null> {
  const url = args?.url;
  if (typeof url !== "string") return null;
  return /^(data|file|blob):/.test(url) ? url : download(url).catch(() => null);
}
