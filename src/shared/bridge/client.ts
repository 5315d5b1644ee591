import type { BridgeEvents } from "./events.ts";

type Answering<Operation, Result> = Operation extends (args: infer Args, backend: never) => infer Answer
  ? (
      ...args: unknown extends Args ? [args?: unknown] : undefined extends Args ? [args?: Args] : [args: Args]
    ) => Result extends "answer" ? Promise<Awaited<Answer>> : undefined
  : never;

type Listening<Member> = Member extends { kind: infer Kind; channel: infer Channel extends keyof BridgeEvents }
  ? (callback: (payload: BridgeEvents[Channel]) => void) => Kind extends "subscribe" ? () => void : undefined
  : never;

/** One bridge object as its caller sees it: its events, and each member that an operation answers, with that operation's types. */
export type BridgeObject<Members, Operations = unknown> = {
  [Name in keyof Members & keyof Operations]: Answering<
    Operations[Name],
    Members[Name] extends { kind: "request" } ? "answer" : "nothing"
  >;
} & {
  [Name in keyof Members as Members[Name] extends { kind: "request" | "message" } ? never : Name]: Listening<
    Members[Name]
  >;
};
