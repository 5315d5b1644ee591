/*
 * Routes a call on a channel to its operation. The map from channel to operation is built once for
 * a dispatcher; the function it returns looks the channel up, runs the operation with the backend,
 * and logs a failure before passing it on to the caller.
 */
import type { BridgeMember } from "#shared/bridge/members.ts";
import { bridgeTable, internalMembers } from "#shared/bridge/table.ts";
import type { Dispatch } from "#shell/host.ts";
import type { Backend } from "./context.ts";
import type { Operation } from "./handlers/frame/operation.ts";
import { operations } from "./handlers/index.ts";

function operationsByChannel(): Map<string, Operation<never, unknown>> {
  const table: Record<string, Record<string, BridgeMember>> = { ...bridgeTable, internal: internalMembers };
  const byChannel = new Map<string, Operation<never, unknown>>();
  for (const [object, members] of Object.entries<Record<string, Operation<never, unknown>>>(operations)) {
    for (const [name, operation] of Object.entries(members)) {
      const member = table[object]?.[name];
      // A name without a bridge member is skipped, and a channel met twice keeps the later
      // operation.
      if (member) byChannel.set(member.channel, operation);
    }
  }
  return byChannel;
}

/** Hands each request of the page to the operation that answers its channel. */
export function createDispatcher(backend: Backend): Dispatch {
  const byChannel = operationsByChannel();
  return async (channel, argument) => {
    try {
      const operation = byChannel.get(channel);
      if (!operation) throw new Error(`No handler registered for '${channel}'`);
      // Without the await, a rejected promise would leave the try block unlogged.
      return await operation(argument as never, backend);
    } catch (error) {
      backend.logger.error(`[handlers] ${channel} failed:`, error);
      throw error;
    }
  };
}
