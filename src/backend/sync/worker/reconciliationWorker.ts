// The entry of the background process. It talks to the back end by messages alone and never opens a database.
import type { ToWorker } from "./messages.ts";
import { startWorker } from "./workerLife.ts";

// A message that cannot be sent means that the back end is gone, which "disconnect" deals with.
const worker = startWorker((message) => process.send?.(message, () => {}), console);

function exit() {
  worker.stop();
  process.exit(0);
}

process.on("message", (message: ToWorker) => worker.receive(message));
process.on("SIGTERM", exit);
process.on("disconnect", exit);
// Ctrl+C reaches the whole process group; the back end then stops the worker in its own time.
process.on("SIGINT", () => {});
if (!process.connected) exit();
