/*
 * Passes three requests of the terminal straight on to updates, ignoring the payload and returning
 * its answer unchanged.
 */
import type { Backend } from "../../context.ts";

export const getPendingUpdateState = (_: undefined, { updates }: Backend) => updates.readPendingUpdateState();

export const updateApp = (_: undefined, { updates }: Backend) => updates.flushAndDownload();

export const restartApp = (_: undefined, { updates }: Backend) => updates.backUpAndInstall();
