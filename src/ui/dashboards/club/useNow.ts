import { useForceUpdate } from "@mantine/hooks";
import dayjs, { type Dayjs } from "dayjs";
import { useEvery } from "#ui/core/kit/useEvery.ts";

/** Draws again every minute: the dashboard stays open at the desk all day, and overnight. */
export function useNow(): Dayjs {
  useEvery(60_000, true, useForceUpdate());
  return dayjs();
}
