// Loaded into each program under test: reports its requests to other machines.
import { subscribe } from "node:diagnostics_channel";
import type { ClientRequest } from "node:http";
import { LEFT_THE_MACHINE, leavesTheMachine } from "./loopback.ts";

function report(address: string): void {
  if (leavesTheMachine(address)) console.error(LEFT_THE_MACHINE, address);
}

subscribe("http.client.request.created", (message) => {
  const { request } = message as { request: ClientRequest };
  report(`${request.protocol}//${request.host}${request.path}`);
});
subscribe("undici:request:create", (message) => report(String((message as { request: URL }).request.origin)));

// A test run that is broken off must leave nothing running. A forked worker follows its own parent.
if (!process.channel)
  process.stdin
    .on("end", () => process.kill(process.pid))
    .resume()
    .unref();
