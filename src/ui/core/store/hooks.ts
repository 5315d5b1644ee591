import { useDispatch, useSelector } from "react-redux";
import type { AppDispatch, RootState } from "./store.ts";

export const useAppDispatch = useDispatch.withTypes<AppDispatch>();
export const useAppSelector = useSelector.withTypes<RootState>();

/** The selector of a feature's slice, which the core's `RootState` does not know by name. */
export function selectorOf<State>(slice: { reducerPath: string; getInitialState(): State }) {
  return (state: RootState) => Reflect.get(state, slice.reducerPath) as State;
}
