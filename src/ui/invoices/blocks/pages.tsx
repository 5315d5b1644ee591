import { Page, View } from "@react-pdf/renderer";
import { type ReactNode, useContext } from "react";
import type { Invoice, InvoiceLine } from "../model/invoice.ts";
import type { PdfPageChunk } from "../model/pagination.ts";
import { FontFamilies } from "./fonts.ts";
import { type Style, sized } from "./styles.ts";

/** A theme draws one copy of an invoice, starting on a new page. */
export interface CopyProps {
  invoice: Invoice;
  copyLabel: string;
}

export type Chunk = PdfPageChunk<InvoiceLine>;

const FOOT_HEIGHT = 100;

interface A4PageProps {
  style?: Style;
  head: ReactNode;
  foot?: ReactNode;
  children: ReactNode;
}

/** An A4 page whose head and foot repeat when its content runs over. */
export function A4Page({ style, head, foot, children }: A4PageProps) {
  const fontFamily = useContext(FontFamilies);
  return (
    <Page size="A4" style={{ fontFamily, ...sized(10), ...style, ...(foot ? { paddingBottom: FOOT_HEIGHT } : {}) }}>
      <View fixed>{head}</View>
      {children}
      {foot && (
        <View fixed style={{ position: "absolute", left: 0, right: 0, bottom: 0, height: FOOT_HEIGHT }}>
          {foot}
        </View>
      )}
    </Page>
  );
}

interface ChunkedPagesProps extends Omit<A4PageProps, "children"> {
  chunks: Chunk[];
  /** What stands before the first rows, and after the last. */
  opening?: ReactNode;
  closing: ReactNode;
  table: (chunk: Chunk) => ReactNode;
}

/** One page for each chunk of the item table. */
export function ChunkedPages({ chunks, opening, closing, table, ...page }: ChunkedPagesProps) {
  return chunks.map((chunk) => (
    <A4Page key={chunk.startIndex} {...page}>
      {chunk.startIndex === 0 && opening}
      {chunk.breakBefore && <View break />}
      {table(chunk)}
      {chunk.isFinalPage && closing}
    </A4Page>
  ));
}
