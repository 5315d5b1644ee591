/*
 * Loads a picture once its dialog opens and shows it in a scrolling box with zoom buttons. The
 * source goes through `loadImageSource`, and what comes back decides between the picture, a
 * loading note and a failure note. Zoom is a plain factor that sets the picture's width and height
 * against the box.
 */
import { Box, Button, Group } from "@mantine/core";
import { IconMinus, IconPhotoOff, IconPlus } from "@tabler/icons-react";
import { useEffect, useState } from "react";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { EmptyState, LoadingState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { loadImageSource } from "./thumbnails.ts";

/**
 * Quarter steps are exact in binary, so eight of them from 1 land on exactly 3 and the limit
 * checks on the buttons hold.
 */
const ZOOM = { min: 1, max: 3, step: 0.25 };

/** A picture at its full size. */
export function ImageViewer({ source, alt, onClose }: { source: string; alt: string; onClose(): void }) {
  const [zoom, setZoom] = useState(ZOOM.min);
  // Undefined while loading, null after a failure, otherwise what the `img` shows. A picture that
  // loads but cannot be drawn also ends at null, through `onError`.
  const [loaded, setLoaded] = useState<string | null>();
  useEffect(() => void loadImageSource(source).then(setLoaded, () => setLoaded(null)), [source]);

  // A zoom of 1.25 gives "125%" both ways, so the picture outgrows the box and it scrolls.
  const size = `${zoom * 100}%`;
  return (
    <Dialog
      title={`${alt} ${translate("image preview")}`}
      size={640}
      closeButtonProps={{ "aria-label": translate("Close image preview") }}
      onClose={onClose}
    >
      <Box h="60dvh" display={loaded ? "block" : "flex"} style={{ overflow: "auto" }}>
        {loaded ? (
          <Box
            component="img"
            src={loaded}
            alt={alt}
            display="block"
            w={size}
            h={size}
            style={{ objectFit: "contain" }}
            onError={() => setLoaded(null)}
          />
        ) : loaded === null ? (
          <EmptyState icon={IconPhotoOff} message="Image could not be loaded" />
        ) : (
          <LoadingState message="Loading original image…" />
        )}
      </Box>
      <Group justify="center" gap="sm" mt="sm">
        <IconButton
          label="Zoom out"
          icon={IconMinus}
          disabled={zoom <= ZOOM.min}
          onClick={() => setZoom(zoom - ZOOM.step)}
        />
        <Button variant="default" aria-label={translate("Reset zoom")} onClick={() => setZoom(ZOOM.min)}>
          {translate("Reset")}
        </Button>
        <IconButton
          label="Zoom in"
          icon={IconPlus}
          disabled={zoom >= ZOOM.max}
          onClick={() => setZoom(zoom + ZOOM.step)}
        />
      </Group>
    </Dialog>
  );
}
