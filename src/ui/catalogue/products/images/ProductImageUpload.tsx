/*
 * Lets a form choose, crop again or remove a product's picture, which the form itself holds as
 * `value`. A new file goes through `pick` and the present picture straight to `take`; both then
 * pass the crop dialog and `toJpeg` before `onChange` gets the result. The large button opens the
 * file chooser while there is no picture and the crop dialog once there is one.
 */
import { Button, FileButton, Group, Image, Stack, Text } from "@mantine/core";
import { IconPhotoPlus } from "@tabler/icons-react";
import { useRef } from "react";
import { serverAwayMessage } from "#shared/errors.ts";
import { cropImage, requirePhoto } from "#ui/core/kit/images/ImageCropModal.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { requireOnline, useOnlineStatus } from "#ui/core/server/online.ts";
import { translate } from "#ui/i18n/index.ts";
import { loadImageSource } from "./thumbnails.ts";
import { toJpeg } from "./toJpeg.ts";

/** A JPEG of 500 pixels a side stays far below the size limit, whatever it shows. */
async function cropAndCompress(picture: File | string): Promise<string | undefined> {
  await requireOnline();
  // A stored picture may be an address, which is loaded first. If that yields null, the address
  // itself goes to the cropper.
  const source = typeof picture === "string" ? ((await loadImageSource(picture)) ?? picture) : picture;
  // Whatever goes wrong in `toJpeg`, the user gets this one message.
  const finish = (png: string) =>
    toJpeg(png, { quality: 0.9 }).catch(() => Promise.reject(new Error("Image upload failed")));
  // The crop has to be square: `toJpeg` takes its side from the width alone, so 400 by 300 would
  // be stretched to 400 by 400.
  return cropImage(source, { square: true, maxSide: 500, finish });
}

interface ProductImageUploadProps {
  value: string | null;
  onChange(image: string | null): void;
}

export function ProductImageUpload({ value, onChange }: ProductImageUploadProps) {
  const isOnline = useOnlineStatus();
  const { run } = useBusy();
  const clearChoice = useRef<() => void>(null);

  async function take(picture: File | string) {
    const image = await cropAndCompress(picture);
    // Without a result from the cropper the form keeps the picture it has.
    if (image) onChange(image);
  }

  async function pick(file: File | null) {
    // Resets the file input before anything can return or throw. Otherwise choosing the same file
    // again would raise no change event.
    clearChoice.current?.();
    if (!file) return;
    requirePhoto(file);
    await take(file);
  }

  return (
    <FileButton accept="image/png,image/jpeg" resetRef={clearChoice} onChange={(file) => run(() => pick(file))}>
      {({ onClick: chooseFile }) => (
        <Group gap="lg" align="flex-start">
          <Button
            variant="default"
            aria-label={value ? translate("Crop Image") : translate("Product Image")}
            w={130}
            h={130}
            p={4}
            c="dimmed"
            disabled={!isOnline}
            onClick={value ? () => run(() => take(value)) : chooseFile}
          >
            {value ? <Image src={value} alt="" h={120} fit="contain" /> : <IconPhotoPlus size={32} stroke={1.3} />}
          </Button>
          <Stack gap="sm">
            <Group gap="sm">
              <Button variant="default" disabled={!isOnline || value !== null} onClick={chooseFile}>
                {translate("Upload image")}
              </Button>
              {value && (
                <Button variant="light" color="red" onClick={() => onChange(null)}>
                  {translate("Remove")}
                </Button>
              )}
            </Group>
            <Text size="xs" c="dimmed">
              {translate("Accepted formats: JPG, PNG")}
              <br />
              {translate("Max size: Up to 20 MB")}
            </Text>
            {!isOnline && <Text c="red">{translate(serverAwayMessage)}</Text>}
          </Stack>
        </Group>
      )}
    </FileButton>
  );
}
