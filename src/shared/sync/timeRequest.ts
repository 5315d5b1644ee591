import { nowTimestamp } from "../time/dates.ts";

/**
 * Asks the server for the time, which it tells to anyone. So this also shows whether it is the server that answers at its
 * address: a strange program that refuses everybody must sign nobody out.
 */
export const timeRequest = () => ({
  method: "POST",
  url: "config/check-system-time",
  data: { current_system_time: nowTimestamp() },
});
