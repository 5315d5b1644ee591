import { Box } from "@mantine/core";
import type { ReactNode, Ref } from "react";
import { continuousPdfOf } from "#ui/core/kit/pdf/picturePdf.ts";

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

/** The sheet as one picture that runs on from page to page, with the white border around it as its margin. */
export const sheetFile = (sheet: HTMLElement) => continuousPdfOf(sheet.parentElement ?? sheet);
