/**
 * Tells whether a web or socket address points to anything but this machine's loopback.
 */
export const LEFT_THE_MACHINE = "A request left the machine:";

export function leavesTheMachine(address: string): boolean {
  const { protocol, hostname } = new URL(address);
  return /^(http|ws)s?:$/.test(protocol) && !["127.0.0.1", "localhost", "[::1]"].includes(hostname);
}
