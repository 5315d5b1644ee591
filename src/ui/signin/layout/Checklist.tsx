/*
 * Draws a list of steps as finished, current or waiting from a single count. markOf picks the
 * icon, and the row's background, weight and colour follow the same comparisons.
 */
import { Center, Group, Loader, Stack, Text } from "@mantine/core";
import { IconCircleCheckFilled, IconDots } from "@tabler/icons-react";
import { translate } from "#ui/i18n/index.ts";

interface ChecklistProps {
  labels: readonly string[];
  /** How many rows are done. The one after them is being worked on, unless the work has stopped. */
  done: number;
  isStopped?: boolean;
}

export function Checklist({ labels, done, isStopped }: ChecklistProps) {
  // With four labels and done at 2, rows 0 and 1 are ticked, row 2 has the loader and row 3 the
  // dots. At 4 the whole list is ticked and no row is current. When stopped, -1 matches no row, so
  // the unfinished ones get dots.
  const current = isStopped ? -1 : done;
  function markOf(index: number) {
    if (index < done) return <IconCircleCheckFilled size={22} color="#16a34a" />;
    return index === current ? <Loader size={18} color="var(--primary)" /> : <IconDots size={18} color="#9ca3af" />;
  }
  return (
    <Stack component="ol" gap="xs" p={0} m={0}>
      {labels.map((label, index) => (
        <Group
          component="li"
          key={label}
          gap="sm"
          px="md"
          py="sm"
          bdrs={10}
          bg={index === current ? "var(--primary-light)" : "gray.0"}
          aria-current={index === current ? "step" : undefined}
        >
          <Center w={22} h={22}>
            {markOf(index)}
          </Center>
          <Text
            size="md"
            fw={index === current ? 600 : 500}
            c={index < done || index === current ? undefined : "dimmed"}
          >
            {translate(label)}
          </Text>
        </Group>
      ))}
    </Stack>
  );
}
