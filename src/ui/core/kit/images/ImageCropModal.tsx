import "react-image-crop/dist/ReactCrop.css";
import { Center } from "@mantine/core";
import { useState } from "react";
import { type PercentCrop, ReactCrop } from "react-image-crop";
import { FormDialog } from "../dialogs/FormDialog.tsx";
import { openDialog } from "../dialogs/openDialog.tsx";
import { cropToPng, type PictureLimits } from "./cropToPng.ts";

interface CropShape extends PictureLimits {
  /** Otherwise the selection takes any shape. */
  square?: boolean;
  /**
   * What is still to be done with the cut picture. The dialog stays until then, so that the form beneath is not saved
   * without it, and shows what this throws.
   */
  finish?(png: string): Promise<string>;
}

const foreignImageMessage =
  "This image cannot be edited because its server does not allow cross-origin access. Please upload the image again.";

/** The centred selection that a picture of this size on the screen opens with. */
function firstSelection({ width, height }: HTMLImageElement, square?: boolean): PercentCrop {
  const side = Math.min(width * (width > height ? 0.6 : 0.8), height);
  const across = Math.min((square ? side : 350) / width, 1) * 100;
  const down = Math.min((square ? side : 220) / height, 1) * 100;
  return { unit: "%", x: (100 - across) / 2, y: (100 - down) / 2, width: across, height: down };
}

function ImageCropModal({
  source,
  square,
  finish,
  onClose,
  ...limits
}: CropShape & { source: string; onClose(picture?: string): void }) {
  const [selection, setSelection] = useState<PercentCrop>();
  const isEmpty = !selection?.width || !selection.height;

  async function save() {
    if (isEmpty) return;
    const png = await cropToPng(source, selection, limits).catch((error) => {
      throw /^https?:/i.test(source) ? new Error(foreignImageMessage) : error;
    });
    onClose(finish ? await finish(png) : png);
  }

  return (
    <FormDialog title="Crop Image" size={560} submitDisabled={isEmpty} onSubmit={save} onClose={() => onClose()}>
      <Center bg="gray.2" p="sm" mih={160}>
        <ReactCrop
          keepSelection
          aspect={square ? 1 : undefined}
          style={{ maxHeight: 400 }}
          crop={selection}
          onChange={(_, percent) => setSelection(percent)}
        >
          <img src={source} alt="" onLoad={(event) => setSelection(firstSelection(event.currentTarget, square))} />
        </ReactCrop>
      </Center>
    </FormDialog>
  );
}

const MAX_PHOTO_BYTES = 20 * 1024 * 1024;

/** A phone's photo is far larger than what is left of it once it is cut. */
export function requirePhoto(file: File) {
  if (file.size > MAX_PHOTO_BYTES) throw new Error("Image size should be less than 20MB");
  if (!file.type.startsWith("image/")) throw new Error("Only image files allowed");
}

/** Lets the user crop a picked file or a stored picture. Resolves with its data URL, or with nothing on Cancel. */
export async function cropImage(picture: Blob | string, shape: CropShape): Promise<string | undefined> {
  const source = typeof picture === "string" ? picture : URL.createObjectURL(picture);
  try {
    await Object.assign(new Image(), { src: source })
      .decode()
      .catch(() => Promise.reject(new Error("This file is not a picture that can be read.")));
    return await openDialog<string>((close) => <ImageCropModal source={source} {...shape} onClose={close} />);
  } finally {
    if (typeof picture !== "string") URL.revokeObjectURL(source);
  }
}
