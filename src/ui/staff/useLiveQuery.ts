import { serverAwayMessage } from "#shared/errors.ts";
import { checkOnline, useOnlineStatus } from "#ui/core/server/online.ts";
import { type Query, type QuerySlice, skip, useQuery } from "#ui/core/store/querySlice.ts";

/** A read whose old answer would mislead: without the server it has failed, and it is made again when that is back. */
export function useLiveQuery<Data, Arg>(slice: QuerySlice<Data, Arg>, arg: NoInfer<Arg>): Query<Data> {
  const isOnline = useOnlineStatus();
  const query = useQuery(slice, isOnline ? arg : skip);
  return isOnline ? query : { data: undefined, loading: false, error: serverAwayMessage, refresh: checkOnline };
}
