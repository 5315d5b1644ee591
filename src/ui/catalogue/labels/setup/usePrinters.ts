/*
 * Reads the system printers through the bridge and works out which one is in use. The chosen name
 * is kept in local storage, apart from the list itself.
 */
import { useLocalStorage } from "@mantine/hooks";
import { useEffect, useEffectEvent, useState } from "react";
import { api } from "#ui/core/bridge.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { translate } from "#ui/i18n/index.ts";

export type SystemPrinter = Awaited<ReturnType<typeof api.getSystemPrinters>>["printers"][number];

/** The machine's printers, read each time they are wanted. The chosen one is remembered, and counts while it is listed. */
export function usePrinters(isWanted: boolean) {
  const [printers, setPrinters] = useState<SystemPrinter[]>();
  const [name, choose] = useLocalStorage<string | null>({ key: "labelPrinter", defaultValue: null });
  const { busy, run } = useBusy();

  async function loadSystemPrinters() {
    const answer = await api.getSystemPrinters().catch(() => undefined);
    setPrinters(answer?.printers ?? []);
    // The list is set before this throws, so a failed read leaves an empty list and does not count
    // as loading for ever.
    if (!answer?.success) throw new Error(answer?.message ?? translate("Unable to load system printers"));
  }

  const refresh = () => run(loadSystemPrinters);
  // As an effect event it stays out of the dependencies, so a new `refresh` on each render starts
  // no new read.
  const load = useEffectEvent(refresh);
  useEffect(() => {
    if (isWanted) void load();
  }, [isWanted]);

  // Falls back from the remembered name to the default printer, then to the first listed.
  const chosen =
    printers?.find((printer) => printer.name === name) ?? printers?.find(({ isDefault }) => isDefault) ?? printers?.[0];
  return { printers: printers ?? [], chosen, choose, refresh, loading: busy || !printers };
}
