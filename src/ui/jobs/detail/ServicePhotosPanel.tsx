/*
 * Shows a job's photos as tiles, opens one in a dialog, and uploads or deletes them. Choosing and
 * sending are two steps: a chosen file is checked by its content and held in state, and Upload
 * sends what is held. The store's writes read the list again, so no tile is added or removed by
 * hand here.
 */
import { Box, FileInput, Group, Image, Paper, UnstyledButton } from "@mantine/core";
import { IconPhoto, IconTrash, IconUpload } from "@tabler/icons-react";
import { useRef, useState } from "react";
import { judgeFile } from "#shared/files/formats.ts";
import type { ServicePhoto } from "#shared/records/index.ts";
import { IconButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { without } from "#ui/core/kit/fields/edits.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { addPhoto, deletePhoto, servicePhotos } from "./store.ts";

function PhotoUpload({ jobId }: { jobId: number }) {
  const dispatch = useAppDispatch();
  const { run } = useBusy();
  const [file, setFile] = useState<File>();
  const emptyChooser = useRef<() => void>(null);

  async function choose(chosen: File | null) {
    // Without a file there is nothing to check, and an earlier choice stays.
    if (!chosen) return;
    // Goes by the bytes, since `accept` merely guides the browser's file chooser.
    const verdict = judgeFile(new Uint8Array(await chosen.arrayBuffer()), "photo");
    if ("format" in verdict) return setFile(chosen);
    // A refused file also drops the one chosen before, which disables Upload.
    setFile(undefined);
    // Clears the browser's own input too. Otherwise choosing the same file again would fire no
    // change event.
    emptyChooser.current?.();
    notify.error(verdict.fault);
  }

  async function upload() {
    if (!file) return;
    // A failed upload throws here, so the file stays chosen for another try.
    await dispatch(addPhoto({ jobId, file })).unwrap();
    setFile(without(file));
    notify.success("Service photo uploaded successfully");
  }

  return (
    <Group gap="sm">
      <FileInput
        w={360}
        accept="image/*"
        aria-label={translate("Choose a photo")}
        placeholder={translate("Choose a photo")}
        leftSection={<IconPhoto size={16} />}
        resetRef={emptyChooser}
        value={file ?? null}
        onChange={(chosen) => run(() => choose(chosen), chosen)}
      />
      <ToolButton label="Upload" icon={IconUpload} primary disabled={!file} onClick={upload} />
    </Group>
  );
}

export function ServicePhotosPanel({ jobId }: { jobId: number }) {
  const dispatch = useAppDispatch();
  const query = useQuery(servicePhotos, jobId);
  // Holds the photo itself and not its id, so the open dialog does not depend on the list being
  // read again.
  const [shown, setShown] = useState<ServicePhoto>();

  async function remove({ id }: ServicePhoto) {
    await dispatch(deletePhoto({ jobId, id })).unwrap();
    notify.success("Service photo deleted successfully");
  }

  // The delete button lies beside the tile's button, not inside it: buttons must not nest in HTML,
  // and a click on delete would open the photo too.
  const tileOf = (photo: ServicePhoto, index: number) => (
    <Paper key={photo.id} withBorder pos="relative" style={{ overflow: "hidden" }}>
      <UnstyledButton display="block" w="100%" onClick={() => setShown(photo)}>
        <Image src={photo.file_path} alt={`${translate("Photo")} ${index + 1}`} h={100} />
      </UnstyledButton>
      <Box pos="absolute" top={4} right={4} bg="white" bdrs="50%" display="flex">
        <IconButton label="Delete" icon={IconTrash} color="red" deletesAtOnce onClick={() => remove(photo)} />
      </Box>
    </Paper>
  );

  // The empty message needs a list that has been read: while `data` is undefined its length is not
  // 0. Tiles are at least 120 pixels wide with gaps of 10, so a width of 500 holds three columns
  // (3 × 120 + 2 × 10 = 380; a fourth would need 510).
  return (
    <>
      <PhotoUpload jobId={jobId} />
      {query.data?.length === 0 && <EmptyState icon={IconPhoto} message="No Records Found." />}
      <Loaded query={query}>
        {(photos) => (
          <Box display="grid" style={{ gridTemplateColumns: "repeat(auto-fill, minmax(120px, 1fr))", gap: 10 }}>
            {photos.map(tileOf)}
          </Box>
        )}
      </Loaded>
      {shown && (
        <Dialog title="Photo" size={760} onClose={() => setShown(undefined)}>
          <Image src={shown.file_path} alt={translate("Photo")} />
        </Dialog>
      )}
    </>
  );
}
