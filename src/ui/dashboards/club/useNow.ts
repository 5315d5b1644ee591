import { useForceUpdate, useInterval } from "@mantine/hooks";
import dayjs, { type Dayjs } from "dayjs";

/** Draws again every minute: the dashboard stays open at the desk all day, and overnight. */
export function useNow(): Dayjs {
  useInterval(useForceUpdate(), 60_000, { autoInvoke: true });
  return dayjs();
}
