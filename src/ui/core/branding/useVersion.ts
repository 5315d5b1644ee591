import { useEffect, useState } from "react";
import { bridge } from "../bridge.ts";

/** The program's version; empty until the shell has answered. */
export function useVersion(): string {
  const [version, setVersion] = useState("");
  useEffect(() => {
    bridge.ele.getVersion().then(setVersion, (error) => console.error("Failed to get app version/flavor:", error));
  }, []);
  return version;
}
