import { get, set } from "idb-keyval";
import type { ProductGraph, ProductImageRow } from "#shared/records/index.ts";
import { bridge } from "#ui/core/bridge.ts";
import { toJpeg } from "./toJpeg.ts";

const THUMBNAIL = { side: 100, quality: 0.3 };
const PREFETCH_WORKERS = 4;

/** An image record, or a bare data URL or address. */
export type ProductImage = string | (Pick<ProductImageRow, "image"> & Partial<ProductImageRow>) | null | undefined;

export const imageSourceOf = (image: ProductImage) => (typeof image === "string" ? image : image?.image) || undefined;

export const imageVersionOf = (image: ProductImage) =>
  image && typeof image === "object" ? `${image.updated_at ?? ""}:${image.id ?? ""}` : "";

/** A picture on a server is fetched by the back end, since the page may not draw from another origin. */
export async function loadImageSource(source: string): Promise<string | null> {
  return /^https?:\/\//i.test(source) ? bridge.api.fetchRemoteImage({ url: source }) : source;
}

function hash(text: string, start: number, multiplier: number): string {
  let value = start;
  for (let index = 0; index < text.length; index += 1) value = Math.imul(value ^ text.charCodeAt(index), multiplier);
  return (value >>> 0).toString(16);
}

export function productThumbnailKey(productId: number, source: string, version = ""): string {
  const text = `${version}\n${source}`;
  return `product-thumbnail:${productId}:${hash(text, 0x811c9dc5, 16777619)}${hash(text, 0x9e3779b9, 0x85ebca6b)}`;
}

/** The page's storage holds one thumbnail for each product, with the key of the picture that it was made from. */
async function readOrMake(productId: number, source: string, version: string): Promise<string | null> {
  const key = productThumbnailKey(productId, source, version);
  const latestKey = `product-thumbnail:${productId}:latest`;
  const stored = await get<{ key: string; thumbnail: string }>(latestKey);
  if (stored?.key === key) return stored.thumbnail;

  const picture = await loadImageSource(source);
  if (!picture) return null;
  const thumbnail = await toJpeg(picture, THUMBNAIL);
  // Without storage it is only made again at the next start.
  await set(latestKey, { key, thumbnail }).catch(() => undefined);
  return thumbnail;
}

interface Job {
  source: string;
  version: string;
  result: Promise<string | null>;
  thumbnail?: string;
}

const latestThumbnailByProduct = new Map<number, Job>();

function jobFor(productId: number, source: string, version: string): Job | undefined {
  const job = latestThumbnailByProduct.get(productId);
  return job?.source === source && job.version === version ? job : undefined;
}

export const knownThumbnail = (productId: number, source: string, version: string) =>
  jobFor(productId, source, version)?.thumbnail;

/** Makes a picture's thumbnail at most once. Null when it cannot be had; the next call then tries again. */
export function getProductThumbnail(productId: number, source: string, version: string): Promise<string | null> {
  const running = jobFor(productId, source, version);
  if (running) return running.result;

  const job: Job = { source, version, result: readOrMake(productId, source, version).catch(() => null) };
  latestThumbnailByProduct.set(productId, job);
  void job.result.then((thumbnail) => {
    if (thumbnail) job.thumbnail = thumbnail;
    else if (latestThumbnailByProduct.get(productId) === job) latestThumbnailByProduct.delete(productId);
  });
  return job.result;
}

/** Stores the thumbnails ahead of need, so that the counter has its pictures without the server too. */
export async function prefetchProductThumbnails(products: readonly ProductGraph[]): Promise<void> {
  const waiting = products.values();
  async function work() {
    for (const { id, product_images } of waiting) {
      const image = product_images?.[0];
      const source = imageSourceOf(image);
      if (source) await getProductThumbnail(id, source, imageVersionOf(image));
    }
  }
  await Promise.all(Array.from({ length: PREFETCH_WORKERS }, work));
}
