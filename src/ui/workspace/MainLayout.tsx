import { Box, Flex } from "@mantine/core";
import { Outlet } from "react-router";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { NavigationMenu } from "./menu/NavigationMenu.tsx";
import { FirstSyncCover } from "./status/covers.tsx";

/** The sidebar beside the open screen. It stays mounted from screen to screen. */
export function MainLayout() {
  // What a screen keeps for itself must not pass to the next business either.
  const businessEpoch = useAppSelector((state) => state.sharedSlice.businessEpoch);
  return (
    <Flex h="100%">
      <NavigationMenu />
      <Box component="main" key={businessEpoch} flex={1} miw={0}>
        <Outlet />
      </Box>
      <FirstSyncCover />
    </Flex>
  );
}
