import { getCACertificates, setDefaultCACertificates } from "node:tls";

/**
 * Has this process trust whom the system trusts, such as a virus scanner or a company's proxy that reads encrypted
 * traffic. It takes 0.1 s, which only a server that is reached by https is worth.
 */
export function trustSystemCertificates(serverUrl: string): void {
  if (!serverUrl.startsWith("https:")) return;
  setDefaultCACertificates((["bundled", "extra", "system"] as const).flatMap((kind) => getCACertificates(kind)));
}
