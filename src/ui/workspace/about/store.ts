/*
 * Gathers the system information and the device ID into one query result, and offers the ID reader
 * on its own for other callers.
 */
import { api, bridge, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

/** Null when it cannot be read. */
export const readDeviceId = () => dataOf(api.getDeviceId()).catch(() => null);

export const deviceFacts = querySlice(
  "deviceFacts",
  "about/getDeviceFacts",
  async () => {
    // Both reads run side by side, and each turns its own failure into null. Spreading a null
    // `system` adds no keys, so the device ID still gets through when the system information does
    // not, and the other way round.
    const [system, deviceId] = await Promise.all([bridge.ele.getAppSystemInfo().catch(() => null), readDeviceId()]);
    return { ...system, deviceId };
  },
  { watches: [] },
);
