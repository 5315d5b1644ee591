import { randomInt } from "node:crypto";
import { isInOwnNetwork } from "./addresses.ts";
import { Refusal } from "./refusal.ts";

export const PASSWORD_LIFETIME_MS = 5 * 60_000;
const TRIES_PER_CODE = 5;
const REQUESTS_PER_WINDOW = 10;
const WINDOW_MS = 60 * 60_000;
/** Without a cap for each number, asking again and again would allow endless guessing. */
const WRONG_TRIES_PER_DAY = 20;
const DAY_MS = 24 * 60 * 60_000;

interface Challenge {
  code: string;
  since: number;
  triesLeft: number;
  requests: number;
  used: AbortController;
}

/** Gets the code with the address of the machine that asked for it, and hears when it is used. */
export type PasswordListener = (phone: string, code: string, machine: string, used: AbortSignal) => void;

/** Each machine in the shop's network bears its own wrong tries, so that no stranger can use them up. */
const guesserOf = (phone: string, machine: string) => `${phone} ${isInOwnNetwork(machine) ? machine : "elsewhere"}`;

function forget(entries: Map<string, { since: number }>, ageMs: number): void {
  for (const [key, { since }] of entries) if (Math.abs(Date.now() - since) > ageMs) entries.delete(key);
}

/**
 * Codes live in memory only: they reach no file, and a restart voids them. Each counts only for the machine that asked
 * for it, so that no other one can void it or use it first.
 */
export class OneTimePasswords {
  readonly #challenges = new Map<string, Challenge>();
  readonly #wrongTries = new Map<string, { count: number; since: number }>();
  readonly #deliver: PasswordListener;

  constructor(deliver: PasswordListener) {
    this.#deliver = deliver;
  }

  send(phone: string, machine: string): void {
    this.#requireTriesLeft(guesserOf(phone, machine));
    forget(this.#challenges, WINDOW_MS);
    const key = `${phone} ${machine}`;
    const requests = (this.#challenges.get(key)?.requests ?? 0) + 1;
    if (requests > REQUESTS_PER_WINDOW) {
      throw new Refusal(429, "auth.throttled", "Too many OTP requests. Please try again later.");
    }
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    const used = new AbortController();
    this.#challenges.set(key, { code, since: Date.now(), triesLeft: TRIES_PER_CODE, requests, used });
    this.#deliver(phone, code, machine, used.signal);
  }

  /** Uses the code up, or refuses. */
  redeem(phone: string, code: string, machine: string): void {
    const key = `${phone} ${machine}`;
    const challenge = this.#challenges.get(key);
    if (!challenge || challenge.triesLeft === 0 || Date.now() - challenge.since > PASSWORD_LIFETIME_MS) {
      throw new Refusal(422, "auth.otp_expired", "The OTP has expired. Please ask for a new one.");
    }
    const guesser = guesserOf(phone, machine);
    this.#requireTriesLeft(guesser);
    if (code !== challenge.code) {
      challenge.triesLeft -= 1;
      const { count, since } = this.#wrongTries.get(guesser) ?? { count: 0, since: Date.now() };
      this.#wrongTries.set(guesser, { count: count + 1, since });
      throw new Refusal(422, "auth.otp_invalid", "The OTP is not correct.");
    }
    this.#challenges.delete(key);
    this.#wrongTries.delete(guesser);
    challenge.used.abort();
  }

  #requireTriesLeft(guesser: string): void {
    forget(this.#wrongTries, DAY_MS);
    if ((this.#wrongTries.get(guesser)?.count ?? 0) < WRONG_TRIES_PER_DAY) return;
    throw new Refusal(429, "auth.throttled", "Too many wrong OTPs. Please try again tomorrow.");
  }
}
