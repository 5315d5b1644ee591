import { randomId } from "@mantine/hooks";
import { Fragment, type ReactNode, useEffect, useState } from "react";
import { useAppSelector } from "../../store/hooks.ts";

interface OpenDialog {
  key: string;
  element: ReactNode;
  close(): void;
}

let update: ((change: (open: OpenDialog[]) => OpenDialog[]) => void) | undefined;

/** Shows a dialog from outside any component. Resolves with what `close` is given, or with nothing. */
export function openDialog<Result = void>(
  draw: (close: (result?: Result) => void) => ReactNode,
): Promise<Result | undefined> {
  return new Promise((resolve) => {
    const key = randomId();
    const close = (result?: Result) => {
      update?.((open) => open.filter((dialog) => dialog.key !== key));
      resolve(result);
    };
    update?.((open) => [...open, { key, element: draw(close), close }]);
  });
}

export function DialogHost() {
  const [open, setOpen] = useState<OpenDialog[]>([]);
  const isLocked = useAppSelector((state) => state.sharedSlice.isLocked);
  useEffect(() => {
    update = setOpen;
  }, []);
  useEffect(() => {
    if (isLocked) for (const dialog of open) dialog.close();
  }, [isLocked, open]);
  return open.map(({ key, element }) => <Fragment key={key}>{element}</Fragment>);
}
