import type { SubscriptionRow } from "../records/index.ts";

/** Whether a membership admits its members today. The server turns one that has ended or lapsed to `inactive`. */
export function isMembershipActive(membership: Partial<Pick<SubscriptionRow, "status">> | null | undefined): boolean {
  return membership?.status === "active";
}
