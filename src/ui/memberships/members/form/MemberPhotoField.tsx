/*
 * Shows a member's photo as a square button beside a hidden file input, and reports a new picture,
 * or null after a removal, through `onChange`. A click either cuts the present photo again or
 * opens the file picker, and both ways end in the same cropping step. No copy of the photo is kept
 * here: what is drawn is the parent's `value`.
 */
import { Button, CloseButton, Group, Image, Input, Text } from "@mantine/core";
import { IconPhotoOff, IconPlus } from "@tabler/icons-react";
import { useRef } from "react";
import { serverAwayMessage } from "#shared/errors.ts";
import { cropImage, requirePhoto } from "#ui/core/kit/images/ImageCropModal.tsx";
import { inlineRemoteImage } from "#ui/core/kit/images/remoteImage.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { requireOnline, useOnlineStatus } from "#ui/core/server/online.ts";
import { translate } from "#ui/i18n/index.ts";

/**
 * The button and the image in it share this side, so the photo fills the button exactly.
 */
const SIDE = 132;

const SHAPE = {
  square: true,
  maxSide: 500,
  maxBytes: 800_000,
  // The PNG passes through unchanged, but only after `requireOnline` has resolved; if that
  // rejects, so does this.
  finish: (png: string) => requireOnline().then(() => png),
};

/** Choosing or cutting a photo needs the server; removing one does not. */
export function MemberPhotoField({ value, onChange }: { value: string | null; onChange(photo: string | null): void }) {
  const isOnline = useOnlineStatus();
  const { run } = useBusy();
  const input = useRef<HTMLInputElement>(null);

  // An empty result from the cropping step leaves the photo as it was, as `onChange` is not
  // called.
  async function cut(picture: Blob | string) {
    const photo = await cropImage(picture, SHAPE);
    if (photo) onChange(photo);
  }

  async function open() {
    await requireOnline();
    // While there is a photo, a click cuts that one again. The picker opens only when `value` is
    // empty, so a different file can be chosen once the old photo is removed.
    if (value) await cut(await inlineRemoteImage(value));
    else input.current?.click();
  }

  async function take(picker: HTMLInputElement) {
    const file = picker.files?.[0];
    // A browser reports no change when the same file is picked twice, so the input is emptied each
    // time. The file has to be read before, because this also empties `files`.
    picker.value = "";
    if (!file) return;
    await requireOnline();
    // The result is not used, so this check can stop the cutting only by throwing.
    requirePhoto(file);
    await cut(file);
  }

  // The name needs its capital: JSX takes a lowercase one for an HTML tag.
  const Mark = isOnline ? IconPlus : IconPhotoOff;
  return (
    <Input.Wrapper label={translate("Member Photo")} labelElement="div">
      <Group gap="xs" align="flex-start" wrap="nowrap">
        <Button
          variant="default"
          aria-label={translate("Member Photo")}
          w={SIDE}
          h={SIDE}
          p={0}
          flex="none"
          c="dimmed"
          opacity={isOnline ? 1 : 0.6}
          style={{ borderStyle: value ? "solid" : "dashed" }}
          onClick={() => run(open)}
        >
          {value ? <Image src={value} alt="" w={SIDE} h={SIDE} /> : <Mark size={26} stroke={1.4} />}
        </Button>
        <div>
          {value && <CloseButton size="sm" aria-label={translate("Remove")} onClick={() => onChange(null)} />}
          <Text size="xs" c="dimmed">
            {translate("Accepted formats: JPG, PNG")}
            <br />
            {translate("Max size: Up to 20 MB")}
          </Text>
          {!isOnline && (
            <Text size="xs" c="orange.8" mt={4}>
              {translate(serverAwayMessage)}
            </Text>
          )}
        </div>
      </Group>
      <input
        ref={input}
        hidden
        type="file"
        accept="image/png,image/jpeg"
        disabled={!isOnline}
        onChange={({ currentTarget }) => run(() => take(currentTarget))}
      />
    </Input.Wrapper>
  );
}
