import { createHash } from "node:crypto";
import { hostname } from "node:os";
import nodeMachineId from "node-machine-id";
import { FormatResponse, type Success } from "#shared/bridge/envelope.ts";
import { deviceMark } from "../../db/dataFolder.ts";
import type { ProcessStarter } from "../../system/processes.ts";
import { guardedOperation, type Operation } from "../frame/operation.ts";

const NO_ID = "Unable to retrieve id from db";

async function computerName(processes: ProcessStarter): Promise<string | null> {
  const outputOf = async (command: string, ...args: string[]) => (await processes.run(command, args, 5000)).trim();
  switch (processes.platform) {
    case "win32":
      return process.env.COMPUTERNAME ?? null;
    case "darwin":
      return outputOf("scutil", "--get", "ComputerName");
    case "linux":
      return (await outputOf("hostnamectl", "--pretty").catch(() => "")) || hostname();
    default:
      return hostname();
  }
}

/**
 * The server recognises a terminal by this, so it stays the same from run to run. Two data folders on one machine
 * are two terminals: under one id they would hand out the same document numbers.
 */
async function deviceIdOf(dataDir: string): Promise<string> {
  return createHash("sha256")
    .update(`${await nodeMachineId.machineId()}:${dataDir}${deviceMark(dataDir)}`)
    .digest("hex");
}

export const getDeviceId = guardedOperation({
  run: async (_: undefined, { shell }) =>
    FormatResponse(true, "Successfully retrieved id", await deviceIdOf(shell.dataDir)),
  logAs: NO_ID,
  failed: (reason) => FormatResponse(false, NO_ID, reason),
});

export const getDeviceName: Operation<void, Success<string | null>> = async (_, { logger, processes }) => {
  const name = await computerName(processes).catch((error: unknown) => {
    logger.error("Error retrieving computer name", error);
    return null;
  });
  return FormatResponse(true, "Successfully retrieved computer name", name);
};
