/*
 * Asks the server for its time and hands the answer to the id allocator, once per clock object. A
 * failed request is logged and otherwise ignored, so a sync run goes on without it.
 */
import { errorMessage } from "#shared/errors.ts";
import { timeRequest } from "#shared/sync/timeRequest.ts";
import { parseRecord } from "#shared/values/json.ts";
import { getSyncTimeoutMs } from "../../session/serverClient.ts";
import type { SyncLink } from "../syncLink.ts";

/** Takes the server's time as the clock of the id allocator, until the server has answered once. Never fails. */
export async function checkSystemTimeOnce({ backend, clock, signal, logger, sendStatus }: SyncLink): Promise<void> {
  if (clock.hasCheckedSystemTime) return;
  try {
    const answer = parseRecord(
      await backend.server.axiosRequest({
        ...timeRequest(),
        timeout: getSyncTimeoutMs(),
        signal,
      }),
    );
    backend.ids.observeV2ResourceServerTime(Number(answer?.server_time_ms));
    // Set only after the request and the allocator call have gone through, so after a failure or
    // an abort the next call asks again.
    clock.hasCheckedSystemTime = true;
    // Only an explicit false warns.
    if (answer?.data === false) {
      const message = "Device time differs from server time. Please enable automatic date and time.";
      sendStatus({ status: "clock-warning", message });
    }
  } catch (error) {
    logger.warn(`[clock] system-time check skipped: ${errorMessage(error)}`);
  }
}
