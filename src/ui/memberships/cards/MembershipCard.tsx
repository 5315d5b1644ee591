/*
 * Shows a member's card and lets the user regenerate, download or print it. The hook useCard
 * queries the card and yields an image only if the card is not the outdated one. Regenerating and
 * polling share one loop, which fetches into the same query until a new card arrives. Download and
 * print both turn the shown image into a PDF first.
 */
import { Button, Group, Image, Stack, Text } from "@mantine/core";
import { IconDownload, IconId, IconPrinter, IconRefresh } from "@tabler/icons-react";
import { useEffect, useRef, useState } from "react";
import type { MemberRow } from "#shared/records/index.ts";
import { logError } from "#ui/core/bridge.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { downloadFile } from "#ui/core/kit/download.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { printPdf } from "#ui/core/kit/pdf/printPdf.ts";
import { EmptyState, FailedState, LoadingState } from "#ui/core/kit/states.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { writeCardPdf } from "./cardPdf.ts";
import { type Card, type CardRequest, membershipCard, regenerateMembershipCard } from "./store.ts";

const TRIES = 12;
/**
 * Twelve pauses of 2000 ms make a wait of about 24 seconds, plus the time of the fetches.
 */
const PAUSE_MS = 2000;

const drawingMessage = "Please wait, your membership card is being processed. It will be shown shortly.";
const pollingMessage = "Still processing, please wait";

/** A server may take its time over a card. The wait for it ends after twelve tries, or when the card leaves the screen. */
function useCard(request: CardRequest) {
  const dispatch = useAppDispatch();
  const query = useQuery(membershipCard, request);
  const [waiting, setWaiting] = useState<string>();
  /** The card from before a regeneration. It is not shown, though the server may still answer with it for a while. */
  const [outdated, setOutdated] = useState<Card | null>();
  // A ref, because a loop that is already running must see the change, which it would not with a
  // state value from its own render.
  const isShown = useRef(true);
  useEffect(() => {
    // In React's strict mode an effect is run, cleaned up and run again in development. Without
    // this line the ref would then stay false and no try would start.
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  // A change of either the address or the image is enough. No card at all is never new.
  const isNew = (card: Card | null | undefined, old: Card | null | undefined) =>
    Boolean(card) && (card?.url !== old?.url || card?.image !== old?.image);

  // The old card is a parameter because a state update shows only in the next render: straight
  // after setOutdated, this closure still has the former value. Running out of tries ends quietly,
  // while a failed fetch ends the loop with its error.
  async function waitForCard(message: string, old = outdated) {
    setWaiting(message);
    try {
      // The ref is read before each try, so a card that leaves the screen during a pause causes no
      // further fetch.
      for (let tries = 0; tries < TRIES && isShown.current; tries++) {
        if (isNew(await dispatch(membershipCard.fetch(request)).unwrap(), old)) return;
        await new Promise((resume) => setTimeout(resume, PAUSE_MS));
      }
    } finally {
      setWaiting(undefined);
    }
  }

  async function regenerate() {
    await dispatch(regenerateMembershipCard(request)).unwrap();
    // Marked only once the request has succeeded, so after a failure the present card stays in
    // view. Both lines use the card from the render in which the user asked.
    setOutdated(query.data);
    await waitForCard(drawingMessage, query.data);
  }

  // After a regeneration this stays undefined until a different card arrives, even when the tries
  // have run out.
  const image = isNew(query.data, outdated) ? query.data?.image : undefined;
  return { query, image, waiting, regenerate, poll: () => waitForCard(pollingMessage) };
}

async function printCard(image: string) {
  try {
    await printPdf(await writeCardPdf(image));
  } catch (error) {
    logError("Error while printing membership card", error);
    notify.error("Unable to print the membership card.");
  }
}

export function MembershipCard({ subscriptionId, member }: { subscriptionId: number; member: MemberRow }) {
  const { query, image, waiting, regenerate, poll } = useCard({
    subscriptionId,
    id: member.id,
    member_id: member.member_id,
  });
  const isOnline = useOnlineStatus();
  const { busy, run } = useBusy();

  async function askToRegenerate() {
    const message = "Are you sure you want to regenerate this membership card?";
    if (await confirm({ title: "Confirmation", message, confirmLabel: "Yes", cancelLabel: "No" }))
      await run(regenerate);
  }

  const download = async (png: string) => downloadFile(await writeCardPdf(png), `memberCard_${Date.now()}.pdf`);

  // The order decides: an image stays in view during a refetch or after a failed one, and a wait
  // comes before an error. The waiting message also covers the pauses between tries, when no fetch
  // is running.
  function body() {
    if (image) return <Image src={image} alt={translate("Membership card")} fit="contain" flex={1} mih={0} mah={440} />;
    if (waiting || query.loading) return <LoadingState message={waiting ?? drawingMessage} />;
    if (query.error) return <FailedState message={query.error} onRetry={query.refresh} />;
    return (
      <EmptyState icon={IconId} message="Please wait, your membership card is being processed.">
        <Button variant="subtle" onClick={() => run(poll)}>
          {translate("Tap to refresh")}
        </Button>
      </EmptyState>
    );
  }

  return (
    <Stack gap="xs" flex={1} mih={0}>
      <Group gap={2}>
        <Text fw={600} mr="auto">
          {translate("Membership Card")}
        </Text>
        {isOnline && (
          <IconButton
            label="Regenerate"
            icon={IconRefresh}
            disabled={busy || (query.loading && !image)}
            onClick={askToRegenerate}
          />
        )}
        <IconButton label="Download" icon={IconDownload} disabled={!image} onClick={() => image && download(image)} />
        <IconButton label="Print" icon={IconPrinter} disabled={!image} onClick={() => image && printCard(image)} />
      </Group>
      {body()}
    </Stack>
  );
}
