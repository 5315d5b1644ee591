/*
 * Renders a layout to static HTML without a browser, so a test can search its markup or its plain
 * text.
 */
import { MantineProvider } from "@mantine/core";
import type { ComponentType } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import type { LayoutProps } from "#ui/invoices/layouts/figures.ts";
import { buildInvoice, type InvoiceSource } from "#ui/invoices/model/buildInvoice.ts";

/** The markup of an older layout, and its text. */
export function drawLayout(Layout: ComponentType<LayoutProps>, source: InvoiceSource) {
  const html = renderToStaticMarkup(
    <MantineProvider withCssVariables={false} withGlobalClasses={false}>
      <Layout invoice={buildInvoice(source)} />
    </MantineProvider>,
  );
  // Tags become blanks, so neighbouring cells do not run together. Escaped characters stay
  // escaped.
  return { html, text: html.replace(/<[^>]+>/g, " ").replace(/\s+/g, " ") };
}
