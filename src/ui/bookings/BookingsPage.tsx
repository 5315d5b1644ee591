import { useDidUpdate } from "@mantine/hooks";
import type { ComponentProps } from "react";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { recordsChanged } from "#ui/core/store/sharedSlice.ts";
import { bookingKinds, setupKinds } from "./requests.ts";

/** A screen that is covered while the server is away, and reads again when it is back. */
export function BookingsPage({ children, ...header }: ComponentProps<typeof Page>) {
  const dispatch = useAppDispatch();
  const isOnline = useOnlineStatus();
  useDidUpdate(() => {
    if (isOnline) dispatch(recordsChanged([...setupKinds, ...bookingKinds]));
  }, [isOnline]);
  return (
    <Page {...header}>
      <OfflineOverlay>{children}</OfflineOverlay>
    </Page>
  );
}
