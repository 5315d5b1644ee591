import { type HotkeyItem, useHotkeys } from "@mantine/hooks";
import { use } from "react";
import { useLocation, useMatch, useNavigate } from "react-router";
import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { type Command, FeaturesContext } from "#ui/core/routing/feature.ts";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { selectIsInBusiness, selectMayAccess } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";

/** The commands that this user may start, and the one way to start them. */
export function useCommands() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  const mayOpen = useMayOpen();
  const mayAccess = useAppSelector(selectMayAccess);
  const commands = use(FeaturesContext)
    .flatMap((feature) => feature.commands ?? [])
    .filter((command) => ("to" in command ? mayOpen(command.to) : mayAccess(command)));

  async function start(command: Command): Promise<void> {
    if ("to" in command) {
      // A saved form stands until the next screen is drawn. Called back in between, it would keep its old bill and be dead.
      if (command.to === pathname + search) return;
      if (command.prepare) dispatch(command.prepare());
      await navigate(command.to);
    } else {
      const { default: CommandDialog } = await command.dialog();
      await openDialog((close) => <CommandDialog onClose={() => close()} />);
    }
  }

  return { commands, start };
}

/** They work on every screen of an open business, but not on the way into one. */
export function useCommandShortcuts(): void {
  const { commands, start } = useCommands();
  const isInBusiness = useAppSelector(selectIsInBusiness);
  const isSigningIn = useMatch("/auth/*") !== null;
  const hotkeys = commands.flatMap((command): HotkeyItem[] =>
    command.shortcut
      ? [[command.shortcut.keys, () => isDialogOpen() || start(command), { usePhysicalKeys: true }]]
      : [],
  );
  useHotkeys(isInBusiness && !isSigningIn ? hotkeys : [], []);
}
