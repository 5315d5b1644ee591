import { homedir } from "node:os";
import { join } from "node:path";
import { errorMessage } from "#shared/errors.ts";
import { DEFAULT_PORT, startServer } from "./index.ts";

// A rented machine runs by UTC, and would date what is taken before half past five to the day before.
process.env.TZ ||= "Asia/Kolkata";

const { DATA_DIR, PORT, HOST, PUBLIC_URL } = process.env;

try {
  const server = await startServer({
    dataDir: join(DATA_DIR || join(homedir(), ".zentrova"), "server"),
    port: PORT ? Number(PORT) : DEFAULT_PORT,
    host: HOST || undefined,
    publicUrl: PUBLIC_URL,
  });
  console.log(`Server ${server.url}`);
  for (const signal of ["SIGINT", "SIGTERM"]) process.once(signal, server.close);
} catch (error) {
  console.error(`The server could not start: ${errorMessage(error)}`);
  process.exitCode = 1;
}
