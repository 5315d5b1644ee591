/*
 * Shows the account portal in a frame below a header with the way back. Each visit fetches an
 * access code, which goes into the frame's address together with the user, the business and the
 * flavor. From then on the portal speaks through window messages, and those that come from the
 * frame are passed to `followPortal`, which may navigate away. Without a user no frame is drawn.
 */
import { Box, Button, Group, LoadingOverlay, Stack } from "@mantine/core";
import { useWindowEvent } from "@mantine/hooks";
import { IconArrowLeft } from "@tabler/icons-react";
import { useRef, useState } from "react";
import { Link, useNavigate } from "react-router";
import { appEnv, edition, flavor } from "#ui/core/branding/edition.ts";
import { Loaded } from "#ui/core/kit/states.tsx";
import { selectIsOwner, selectTenantId } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { paths } from "../paths.ts";
import { manageAccount } from "./accountQuery.ts";
import { portalAddress } from "./portalAddress.ts";
import { followPortal } from "./portalMessages.ts";

function ManageAccountsHeader() {
  const isOwner = useAppSelector(selectIsOwner);
  return (
    <Group
      component="header"
      justify="space-between"
      px="lg"
      py="sm"
      style={{ borderBottom: "1px solid var(--line-color)" }}
    >
      <Button component={Link} to={edition.homePath} variant="default" leftSection={<IconArrowLeft size={16} />}>
        {translate("Back")}
      </Button>
      {isOwner && (
        <Button component={Link} to={paths.createBusiness} state={{ value: true }}>
          {translate("+ New Business")}
        </Button>
      )}
    </Group>
  );
}

function AccountPortalFrame({ address: newest }: { address: string }) {
  // A new day brings another code, and loading the portal anew would lose what is typed there.
  const [address] = useState(newest);
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const frame = useRef<HTMLIFrameElement>(null);
  // Stays true after the first load, so later navigation inside the portal does not bring the
  // overlay back.
  const [isLoaded, setIsLoaded] = useState(false);

  useWindowEvent("message", ({ origin, source, data }) => {
    // Both checks are needed: the source tells this frame from other windows, and the origin tells
    // that it still shows the portal and has not moved to another site. An address that cannot be
    // parsed yields no origin, so no message passes.
    const isFromPortal = source === frame.current?.contentWindow && origin === URL.parse(address)?.origin;
    if (isFromPortal) void dispatch(followPortal(data, navigate));
  });

  return (
    <Box pos="relative" flex={1}>
      <LoadingOverlay visible={!isLoaded} zIndex={1} overlayProps={{ backgroundOpacity: 1 }} />
      <iframe
        ref={frame}
        title={translate("Manage Account")}
        src={address}
        sandbox="allow-scripts allow-same-origin allow-forms allow-modals"
        style={{ display: "block", width: "100%", height: "100%", border: 0 }}
        onLoad={() => setIsLoaded(true)}
      />
    </Box>
  );
}

export default function ManageAccountsPage() {
  const user = useAppSelector((state) => state.auth.user);
  const tenantId = useAppSelector(selectTenantId);
  // Each visit asks for a code of its own: the last one may have run out.
  const [openedAt] = useState(Date.now);
  // The time only sets one visit's query apart from another's; the request does not send it. Being
  // state, it stays the same over redraws.
  const access = useQuery(manageAccount, openedAt);
  return (
    <Stack h="100%" gap={0}>
      <ManageAccountsHeader />
      <Loaded query={access}>
        {({ code }) =>
          user && (
            <AccountPortalFrame address={portalAddress(appEnv.MY_ACC_APP_URL, { user, code, tenantId, flavor })} />
          )
        }
      </Loaded>
    </Stack>
  );
}
