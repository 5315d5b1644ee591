import type { Invoice } from "./invoice.ts";

export interface PdfPageChunk<Item> {
  items: Item[];
  startIndex: number;
  isFinalPage: boolean;
  /** The first page has no room for a row, so the table starts on the second. */
  breakBefore: boolean;
}

/** Pages of a fixed number of rows. No rows still make one page. */
export function paginateByCount<Item>(items: Item[], perPage: number): PdfPageChunk<Item>[] {
  const pages = Math.max(1, Math.ceil(items.length / perPage));
  return Array.from({ length: pages }, (_, page) => ({
    items: items.slice(page * perPage, (page + 1) * perPage),
    startIndex: page * perPage,
    isFinalPage: page === pages - 1,
    breakBefore: false,
  }));
}

interface RowSpace<Item> {
  items: Item[];
  rowHeights: number[];
  firstPageCapacity: number;
  pageCapacity: number;
  summaryHeight: number;
}

export const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);

function rowsThatFit(heights: number[], capacity: number): number {
  let used = 0;
  const firstOver = heights.findIndex((height) => {
    used += height;
    return used > capacity;
  });
  return firstOver < 0 ? heights.length : firstOver;
}

/** Cuts rows into pages by their estimated heights. The last row always shares its page with the totals. */
export function paginateRows<Item>(space: RowSpace<Item>): PdfPageChunk<Item>[] {
  const { items, rowHeights, pageCapacity, summaryHeight } = space;
  const chunks: PdfPageChunk<Item>[] = [];
  let capacity = space.firstPageCapacity;
  let startIndex = 0;
  let breakBefore = false;
  for (;;) {
    const heights = rowHeights.slice(startIndex);
    if (heights.length <= 1 || sum(heights) + summaryHeight <= capacity) {
      return [...chunks, { items: items.slice(startIndex), startIndex, isFinalPage: true, breakBefore }];
    }
    const fitting = rowsThatFit(heights.slice(0, -1), capacity);
    if (fitting === 0 && capacity < pageCapacity) {
      breakBefore = true;
    } else {
      const end = startIndex + Math.max(1, fitting);
      chunks.push({ items: items.slice(startIndex, end), startIndex, isFinalPage: false, breakBefore });
      startIndex = end;
      breakBefore = false;
    }
    capacity = pageCapacity;
  }
}

function wrappedLines(paragraph: string, perLine: number): number {
  let lines = 1;
  let length = 0;
  for (const word of paragraph.split(/\s+/).filter(Boolean)) {
    if (word.length > perLine) {
      lines += Math.ceil(word.length / perLine) - (length > 0 ? 0 : 1);
      length = word.length % perLine;
    } else if (length > 0 && length + 1 + word.length > perLine) {
      lines += 1;
      length = word.length;
    } else {
      length += word.length + (length > 0 ? 1 : 0);
    }
  }
  return lines;
}

/** The lines that a text takes in a column, judged by counting characters of an average width. */
export function estimateLineCount(text: string, width: number, characterWidth: number): number {
  const perLine = Math.max(1, Math.floor(width / characterWidth));
  return sum(text.split("\n").map((paragraph) => wrappedLines(paragraph, perLine)));
}

/** Counts the lines of several texts set under one another; empty ones take none. */
export function lineCounter(characterWidth: number) {
  return (width: number, ...texts: string[]) =>
    sum(texts.filter(Boolean).map((text) => estimateLineCount(text, width, characterWidth)));
}

/** The room for rows on the first page, which also holds the custom attributes, and on the others. */
export function pageCapacities({ attributes }: Invoice, bodyCapacity: number, lineHeight: number) {
  const band = attributes.length > 0 ? 16 + Math.ceil(attributes.length / 3) * (2 * lineHeight + 10) : 0;
  return { firstPageCapacity: Math.max(1, bodyCapacity - band), pageCapacity: Math.max(1, bodyCapacity) };
}
