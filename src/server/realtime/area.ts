/*
 * Tells a terminal where to open its socket, and then lets that socket join a channel: the
 * terminal sends the socket's id and a channel name, and gets a grant from the hub.
 */
import { z } from "zod";
import { callersAddress } from "../frame/addresses.ts";
import type { Area } from "../frame/area.ts";
import { APP_KEY, businessChannel, userChannel } from "../frame/hub.ts";
import { forbidden } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";

export const realtimeArea: Area = {
  name: "realtime",
  routes: [
    // The socket shares the API's port, so it is found wherever the terminal found the API.
    businessRoute("GET sync/reverb-config", {}, ({ request }) => {
      const { hostname, port, protocol } = callersAddress(request);
      const scheme = protocol.replace(":", "");
      // A URL leaves its port empty when it is the default of the scheme, so https gives 443 and
      // http gives 80.
      return { key: APP_KEY, host: hostname, port: Number(port || (scheme === "https" ? 443 : 80)), scheme };
    }),

    businessRoute(
      "POST broadcasting/auth",
      { body: z.object({ socket_id: z.string().regex(/^\d+\.\d+$/), channel_name: z.string() }) },
      ({ body, hub, member, user, tokenId }) => {
        // Both names are built from the caller's own membership, so a channel of another business
        // or user is refused before the hub grants anything.
        const ownChannels = [businessChannel(member.tenantId), userChannel(member.tenantId, user.id)];
        if (!ownChannels.includes(body.channel_name)) throw forbidden();
        return { auth: hub.grant(body.socket_id, body.channel_name, tokenId) };
      },
    ),
  ],
};
