import { randomId } from "@mantine/hooks";
import { Fragment, type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { useLocation } from "react-router";

interface OpenDialog {
  key: string;
  element: ReactNode;
  /** The screen over which it was opened. */
  path: string;
  close(): void;
}

let update: ((change: (open: OpenDialog[]) => OpenDialog[]) => void) | undefined;

const currentPath = () => location.hash.slice(1).split("?")[0] ?? "";

/** Shows a dialog from outside any component. Resolves with what `close` is given, or with nothing. */
export function openDialog<Result = void>(
  draw: (close: (result?: Result) => void) => ReactNode,
): Promise<Result | undefined> {
  return new Promise((resolve) => {
    const key = randomId();
    const path = currentPath();
    const close = (result?: Result) => {
      update?.((open) => open.filter((dialog) => dialog.key !== key));
      resolve(result);
    };
    update?.((open) => [...open, { key, element: draw(close), path, close }]);
  });
}

export function DialogHost() {
  const [open, setOpen] = useState<OpenDialog[]>([]);
  const { pathname } = useLocation();
  useEffect(() => {
    update = setOpen;
  }, []);
  const closeAllBut = useEffectEvent((path: string) => {
    for (const dialog of open) if (dialog.path !== path && dialog.path !== currentPath()) dialog.close();
  });
  // A dialog belongs to its screen. One that asks whether to leave it may open while the address is already the next.
  useEffect(() => closeAllBut(pathname), [pathname]);
  return open.map(({ key, element }) => <Fragment key={key}>{element}</Fragment>);
}
