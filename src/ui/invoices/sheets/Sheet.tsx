import { Box } from "@mantine/core";
import type { ReactNode, Ref } from "react";
import { printPdf } from "#ui/core/kit/pdf/printPdf.ts";

/** The paper that a layout made of markup is drawn on. `ref` gets the paper itself, for printing. */
export function Sheet({ ref, children }: { ref: Ref<HTMLDivElement>; children: ReactNode }) {
  return (
    <Box flex={1} mih={0} p="md" bg="#f2f2f2" style={{ overflow: "auto" }}>
      <Box w={850} mx="auto" p={24} bg="white" style={{ boxShadow: "var(--mantine-shadow-md)" }}>
        <Box ref={ref} p={1} bg="white" c="black">
          {children}
        </Box>
      </Box>
    </Box>
  );
}

/** The libraries that make a picture of a sheet load on first use. */
const picturePdf = () => import("#ui/core/kit/pdf/picturePdf.ts");

/** The sheet as one picture that runs on from page to page, with the white border around it as its margin. */
export async function sheetFile(sheet: HTMLElement): Promise<Blob> {
  return (await picturePdf()).continuousPdfOf(sheet.parentElement ?? sheet);
}

export async function printSheet(sheet: HTMLElement): Promise<void> {
  await printPdf(await (await picturePdf()).pdfOfElement(sheet));
}
