import { Hono } from "hono";
import { cors } from "hono/cors";
import type { Area } from "./area.ts";
import { notFound, Refusal } from "./refusal.ts";
import type { Services } from "./services.ts";

/** The program's page is served from its own machine or from the package; pages of the web are not let in. */
function pageOrigin(origin: string): string | null {
  const fromTheWeb = /^https?:/.test(origin) && !/^https?:\/\/(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/.test(origin);
  return fromTheWeb ? null : origin;
}

export function createApp(areas: readonly Area[], services: Services): Hono {
  const app = new Hono({ strict: false });
  app.use(cors({ origin: pageOrigin, maxAge: 7200 }));

  for (const route of areas.flatMap((area) => area.routes)) {
    app.on(route.method, route.path, async (context) => {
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
    console.error(`${context.req.method} ${context.req.path} failed`, error);
    return context.json({ message: "The server could not complete the request.", type: "server_error" }, 500);
  });
  return app;
}
