// Keeps compiled code for the next start. It is plain JavaScript, since the first TypeScript file is to be kept too.
import { enableCompileCache } from "node:module";
import { join } from "node:path";

enableCompileCache(join(import.meta.dirname, "..", ".cache", "node"));
