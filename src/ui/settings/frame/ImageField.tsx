/*
 * Lets the user pick, preview and remove one image that the parent holds as text. A picked file
 * goes through the crop dialog, and its result is handed to `onChange`; removal hands over the
 * empty text. No image is kept here, so the preview changes once the parent passes the new value
 * back.
 */
import { Button, CloseButton, FileButton, Group, Image, Input } from "@mantine/core";
import { IconPhotoPlus } from "@tabler/icons-react";
import { useRef } from "react";
import { cropImage } from "#ui/core/kit/images/ImageCropModal.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { translate } from "#ui/i18n/index.ts";

interface ImageFieldProps {
  label: string;
  /**
   * The empty text means no image: the button then shows an icon in a dashed border, and the
   * remove button is hidden.
   */
  value: string;
  onChange(dataUrl: string): void;
}

/** A logo or signature. It travels inside the setting as a data URL, so it is kept small. */
export function ImageField({ label, value, onChange }: ImageFieldProps) {
  const { run } = useBusy();
  const clearChoice = useRef<() => void>(null);

  async function pick(file: File | null) {
    // Browsers report no change when the same file is picked twice in a row, so the input is
    // cleared first. Otherwise a user who left the crop dialog could not pick that file again.
    clearChoice.current?.();
    const png = file && (await cropImage(file, { maxSide: 300, maxBytes: 50_000 }));
    // A crop without a result leaves the current image in place.
    if (png) onChange(png);
  }

  return (
    <Input.Wrapper label={translate(label)} labelElement="div">
      <Group gap={4} align="flex-start">
        <FileButton accept="image/*" resetRef={clearChoice} onChange={(file) => run(() => pick(file))}>
          {(picker) => (
            <Button
              {...picker}
              variant="default"
              aria-label={translate(label)}
              w={140}
              h={88}
              p={4}
              c="dimmed"
              style={{ borderStyle: value ? "solid" : "dashed" }}
            >
              {value ? <Image src={value} alt="" h={78} fit="contain" /> : <IconPhotoPlus size={26} stroke={1.4} />}
            </Button>
          )}
        </FileButton>
        {value && <CloseButton size="sm" aria-label={translate("Remove")} onClick={() => onChange("")} />}
      </Group>
    </Input.Wrapper>
  );
}
