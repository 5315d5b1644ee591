import { useEffect, useState } from "react";
import type { Query } from "../store/querySlice.ts";

/**
 * A record as it was when its form opened. Later answers leave the form alone, and so what was typed into it: the record
 * is read again when the form saves.
 */
export function useRecordToEdit<Data>({ data, loading, error }: Query<Data>): Data | undefined {
  const [opened, setOpened] = useState<Data>();
  // The answer that is held at first may be from before the last edit. The query reads afresh as its caller appears.
  const [hasAppeared, setHasAppeared] = useState(false);
  useEffect(() => setHasAppeared(true), []);
  if (opened === undefined && data !== undefined && hasAppeared && !loading && !error) setOpened(() => data);
  return opened;
}
