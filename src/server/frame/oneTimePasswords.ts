import { randomInt } from "node:crypto";
import { Refusal } from "./refusal.ts";

const LIFETIME_MS = 5 * 60_000;
const TRIES_PER_CODE = 5;
/** Without a cap on unanswered requests, asking again and again would allow endless guessing. */
const REQUESTS_PER_WINDOW = 10;
const WINDOW_MS = 60 * 60_000;

interface Challenge {
  code: string;
  issuedAt: number;
  triesLeft: number;
  requests: number;
}

export type PasswordListener = (phone: string, code: string) => void;

/** Codes live in memory only: they reach no file, and a restart voids them. */
export class OneTimePasswords {
  readonly #challenges = new Map<string, Challenge>();
  readonly #deliver: PasswordListener;

  constructor(deliver: PasswordListener) {
    this.#deliver = deliver;
  }

  send(phone: string): void {
    const now = Date.now();
    for (const [key, { issuedAt }] of this.#challenges)
      if (Math.abs(now - issuedAt) > WINDOW_MS) this.#challenges.delete(key);

    const requests = (this.#challenges.get(phone)?.requests ?? 0) + 1;
    if (requests > REQUESTS_PER_WINDOW) {
      throw new Refusal(429, "auth.throttled", "Too many OTP requests. Please try again later.");
    }
    const code = String(randomInt(1_000_000)).padStart(6, "0");
    this.#challenges.set(phone, { code, issuedAt: now, triesLeft: TRIES_PER_CODE, requests });
    this.#deliver(phone, code);
  }

  /** Uses the code up, or refuses. */
  redeem(phone: string, code: string): void {
    const challenge = this.#challenges.get(phone);
    if (!challenge || challenge.triesLeft === 0 || Date.now() - challenge.issuedAt > LIFETIME_MS) {
      throw new Refusal(422, "auth.otp_expired", "The OTP has expired. Please ask for a new one.");
    }
    challenge.triesLeft -= 1;
    if (code !== challenge.code) throw new Refusal(422, "auth.otp_invalid", "The OTP is not correct.");
    this.#challenges.delete(phone);
  }
}
