/*
 * Reads a member's card picture from the server and asks the server to draw it again. The query
 * finds the card's address in the reply, fetches the picture behind it and keeps both together, so
 * a card is either whole or null. It watches the same "subscription" records as other membership
 * queries.
 */
import type { MemberRow } from "#shared/records/index.ts";
import { inlineRemoteImage } from "#ui/core/kit/images/remoteImage.ts";
import { selectTenantId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { pickMemberCardUrl, uncached } from "./cardAddress.ts";

export interface CardRequest extends Pick<MemberRow, "id" | "member_id"> {
  subscriptionId: number;
}

export interface Card {
  url: string;
  /** The picture as a data URL. */
  image: string;
}

interface CardRecord {
  membership_card_url?: unknown;
  data?: CardRecord;
}

/** One member's card; null while the server has not drawn it. */
export const membershipCard = querySlice(
  "membershipCard",
  "subscription/getMemberShipCard",
  async ({ subscriptionId, id, member_id }: CardRequest, { server }): Promise<Card | null> => {
    const { data } = await server.get<CardRecord>(`subscriptions/membership-card/${subscriptionId}`);
    // The record is taken from an inner data field if the reply has one, otherwise from the reply
    // itself.
    const record = data?.data ?? data;
    const url = pickMemberCardUrl(record?.membership_card_url ?? record, [id, member_id]);
    const image = url && (await inlineRemoteImage(uncached(url)));
    // An empty address, or a picture that did not come back as a data URL, gives null rather than
    // half a card.
    return url && image?.startsWith("data:") ? { url, image } : null;
  },
  { watches: ["subscription"] },
);

export const regenerateMembershipCard = asyncAction(
  "subscription/regenerateMembershipCard",
  ({ subscriptionId, id }: CardRequest, { server, getState }) =>
    server.post("subscriptions/membership-card/regenerate", {
      subscription_id: subscriptionId,
      member_id: id,
      tenant_id: selectTenantId(getState()),
    }),
  { logAs: "Error while regenerating membership card" },
);
