import { Text } from "@mantine/core";
import type { ReactNode } from "react";

/** Advice that shows only where it applies. Its lines have their place from the start, so that nothing moves. */
export function Advice({ lines = 1, children }: { lines?: number; children: ReactNode }) {
  return (
    <Text size="xs" c="dimmed" lh="17px" w="100%" mih={17 * lines}>
      {children}
    </Text>
  );
}

/** The same below a field, which it also describes to those who have the screen read out. */
export const advice = (text: ReactNode, lines = 1) => ({
  description: text || <span />,
  descriptionProps: { lh: "15px", mih: 15 * lines },
});
