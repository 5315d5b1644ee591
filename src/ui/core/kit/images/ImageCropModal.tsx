import { Box, Slider } from "@mantine/core";
import { useState } from "react";
import Cropper from "react-easy-crop";
import { translate } from "#ui/i18n/index.ts";
import { FormDialog } from "../dialogs/FormDialog.tsx";
import { openDialog } from "../dialogs/openDialog.tsx";
import { type CropArea, cropToPng } from "./cropToPng.ts";

interface CropShape {
  /** Width over height. */
  aspect: number;
  /** The longest side of the result, in pixels. */
  maxSide: number;
}

const ZOOM = { min: 0.3, max: 3 };
const foreignImageMessage =
  "This image cannot be edited because its server does not allow cross-origin access. Please upload the image again.";

function ImageCropModal({
  source,
  aspect,
  maxSide,
  onClose,
}: CropShape & { source: string; onClose(png?: string): void }) {
  const [crop, setCrop] = useState({ x: 0, y: 0 });
  const [zoom, setZoom] = useState(1);
  const [area, setArea] = useState<CropArea>();

  async function save() {
    if (!area) return;
    try {
      onClose(await cropToPng(source, area, maxSide));
    } catch (error) {
      throw /^https?:/i.test(source) ? new Error(foreignImageMessage) : error;
    }
  }

  return (
    <FormDialog title="Crop Image" size={560} submitDisabled={!area} onSubmit={save} onClose={() => onClose()}>
      <Box pos="relative" h={340} bg="gray.2">
        <Cropper
          image={source}
          aspect={aspect}
          crop={crop}
          zoom={zoom}
          minZoom={ZOOM.min}
          maxZoom={ZOOM.max}
          restrictPosition={false}
          onCropChange={setCrop}
          onZoomChange={setZoom}
          onCropComplete={(_, pixels) => setArea(pixels)}
        />
      </Box>
      <Slider {...ZOOM} step={0.01} label={null} thumbLabel={translate("Zoom")} value={zoom} onChange={setZoom} />
    </FormDialog>
  );
}

/** Lets the user crop a picked file or a stored picture. Resolves with a PNG data URL, or with nothing on Cancel. */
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
