// Runs the server alone.
import { loadEnvironmentFile } from "#backend/settings.ts";

loadEnvironmentFile(process.cwd());
await import("#server/main.ts");
