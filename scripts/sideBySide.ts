// Runs the named scripts of package.json at the same time, and fails if one of them does.
import { spawn } from "node:child_process";
import { once } from "node:events";
import { text } from "node:stream/consumers";

/** Prints the script's output in one piece once it has ended, so that no two mix. */
async function passes(script: string): Promise<boolean> {
  const child = spawn(`npm run ${script} 2>&1`, { shell: true, stdio: ["ignore", "pipe", "inherit"] });
  const [output, [code]] = await Promise.all([text(child.stdout), once(child, "close")]);
  console.log(output);
  if (code !== 0) console.log(`${script} failed.\n`);
  return code === 0;
}

const scripts = process.argv.slice(2);
console.log(`Running side by side: ${scripts.join(", ")}...`);
const results = await Promise.all(scripts.map(passes));
if (results.includes(false)) process.exitCode = 1;
