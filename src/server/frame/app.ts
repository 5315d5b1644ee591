/*
 * Builds the server's one Hono app out of the areas' routes. A request that matches a route passes
 * the origin check first, then gets the route's answer, which is sent as JSON unless it already is
 * a Response. Refusals and unexpected errors are thrown and meet in onError, which answers both as
 * JSON.
 */
import { Hono } from "hono";
import { contextStorage } from "hono/context-storage";
import { cors } from "hono/cors";
import { isDiskFull } from "#shared/errors.ts";
import type { Area } from "./area.ts";
import { grantedOrigin, requireKnownOrigin } from "./origins.ts";
import { notFound, Refusal } from "./refusal.ts";
import type { Services } from "./services.ts";

const diskFullMessage = "The disk of the server's computer is full.";

export function createApp(areas: readonly Area[], services: Services): Hono {
  const app = new Hono({ strict: false });
  // Stands before the routes, since getContext finds the running request through it.
  app.use(contextStorage());
  app.use(cors({ origin: grantedOrigin, maxAge: 7200 }));

  for (const route of areas.flatMap((area) => area.routes)) {
    app.on(route.method, route.path, async (context) => {
      requireKnownOrigin(context.req, route);
      const answer = await route.answer(context.req, services);
      return answer instanceof Response ? answer : Response.json(answer);
    });
  }

  app.notFound(() => {
    throw notFound("Address");
  });
  app.onError((error, context) => {
    if (error instanceof Refusal) {
      return context.json({ message: error.message, type: error.type, errors: error.errors }, error.status);
    }
    // Refusals have returned by now, so only unexpected failures are logged; the caller gets a
    // general message without the error's details.
    console.error(`${context.req.method} ${context.req.path} failed`, error);
    const message = isDiskFull(error) ? diskFullMessage : "The server could not complete the request.";
    return context.json({ message, type: "server_error" }, 500);
  });
  return app;
}
