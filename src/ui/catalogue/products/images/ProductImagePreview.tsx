/*
 * Wraps `ProductThumbnail` with a way to open `ImageViewer` in a dialog. In hold mode a press
 * starts a timer, and either its end or the context menu opens the viewer. One flag, cleared at
 * each press, keeps the two from opening it twice and keeps the click that ends a hold from
 * reaching the elements around it.
 */
import { Button, Group } from "@mantine/core";
import { useTimeout } from "@mantine/hooks";
import { type ComponentProps, useRef } from "react";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { translate } from "#ui/i18n/index.ts";
import { ImageViewer } from "./ImageViewer.tsx";
import { ProductThumbnail } from "./ProductThumbnail.tsx";
import { imageSourceOf } from "./thumbnails.ts";

const HOLD_MS = 500;

type PreviewProps = ComponentProps<typeof ProductThumbnail> & { previewMode?: "hold" | "button" };

/** A thumbnail that opens the full picture: when it is held, or by a button beside it. */
export function ProductImagePreview({ previewMode = "hold", ...thumbnail }: PreviewProps) {
  const source = imageSourceOf(thumbnail.image);
  // A ref, since the handlers must see the change at once and nothing drawn depends on it.
  const wasHeld = useRef(false);
  const hold = useTimeout(openOnHold, HOLD_MS);

  function open() {
    const alt = thumbnail.alt ?? translate("Product");
    if (source) void openDialog((close) => <ImageViewer source={source} alt={alt} onClose={() => close()} />);
  }

  function openOnHold() {
    // A long touch both outlasts the timer and asks for the context menu.
    if (!wasHeld.current) open();
    // Stays true until the next press, so the click after the hold is still stopped.
    wasHeld.current = true;
  }

  if (previewMode === "button") {
    return (
      <Group gap="sm" align="flex-end">
        <ProductThumbnail style={{ borderRadius: 6 }} {...thumbnail} />
        <Button size="compact-xs" variant="default" disabled={!source} onClick={open}>
          {translate("Preview")}
        </Button>
      </Group>
    );
  }
  // The handlers follow the spread, so they replace a caller's own of the same names.
  return (
    <ProductThumbnail
      {...thumbnail}
      title={translate("Press and hold to preview the original image")}
      draggable={false}
      onPointerDown={(event) => {
        wasHeld.current = false;
        // Only the main button starts the timer; a right click opens the viewer through
        // `onContextMenu`. Releasing or leaving before 500 ms clears the timer, and the click then
        // passes on as usual.
        if (event.button === 0) hold.start();
      }}
      onPointerUp={hold.clear}
      onPointerLeave={hold.clear}
      onPointerCancel={hold.clear}
      onContextMenu={(event) => {
        event.preventDefault();
        openOnHold();
      }}
      onClick={(event) => wasHeld.current && event.stopPropagation()}
    />
  );
}
