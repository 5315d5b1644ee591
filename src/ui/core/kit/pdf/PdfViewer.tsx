import { Loader, Stack, Text } from "@mantine/core";
import { useDebouncedValue, useElementSize, useIntersection, useMergedRef } from "@mantine/hooks";
import { useEffect, useRef, useState } from "react";
import { translate } from "#ui/i18n/index.ts";
import { logError } from "../../bridge.ts";
import { FailedState } from "../states.tsx";
import classes from "./PdfViewer.module.css";
import type { OpenPdf, PdfPage } from "./pdfReader.ts";

/** Folds a burst of changes, such as quick clicks or a window being dragged, into one drawing. */
const SETTLE_MS = 75;

/** One page, drawn while it is in view. The last drawing stays until the next is ready. */
function PageSheet({ page, onFailure }: { page: PdfPage; onFailure(error: unknown): void }) {
  const sheet = useRef<HTMLElement>(null);
  const size = useElementSize();
  const view = useIntersection();
  const ref = useMergedRef(sheet, size.ref, view.ref);
  const [settledWidth] = useDebouncedValue(Math.round(size.width), SETTLE_MS);
  const width = settledWidth || Math.round(size.width);
  const isInView = view.entry?.isIntersecting ?? false;

  useEffect(() => {
    if (!isInView || width === 0) return;
    let isCurrent = true;
    Promise.all([page.draw(Math.round(width * Math.max(2, devicePixelRatio))), page.text()]).then(
      ([canvas, text]) => {
        // What a canvas holds is what a screen reader reads of it.
        canvas.textContent = text;
        if (isCurrent) sheet.current?.replaceChildren(canvas);
      },
      (error) => isCurrent && onFailure(error),
    );
    return () => {
      isCurrent = false;
    };
  }, [page, width, isInView, onFailure]);

  return (
    <section
      ref={ref}
      className={classes.page}
      style={{ aspectRatio: page.width / page.height }}
      aria-label={`${translate("Page")} ${page.number}`}
    />
  );
}

/** Makes the file. The signal tells when nobody waits for it any more. */
type LoadPdf = (unwanted: AbortSignal) => Blob | Promise<Blob>;

/** The open file of `load`. The last one stays open until the next is ready, and a late one is dropped. */
function useOpenPdf(load: LoadPdf) {
  const [pdf, setPdf] = useState<OpenPdf>();
  const [failure, setFailure] = useState<unknown>();
  const isFirstLoad = useRef(true);

  useEffect(() => {
    if (failure) return logError("Error while showing a PDF", failure);
    const wait = new AbortController();
    async function open() {
      try {
        const [{ openPdf }, file] = await Promise.all([import("./pdfReader.ts"), load(wait.signal)]);
        const opened = await openPdf(file);
        if (wait.signal.aborted) await opened.close();
        else setPdf(opened);
      } catch (error) {
        if (!wait.signal.aborted) setFailure(error);
      }
    }
    const timer = setTimeout(open, isFirstLoad.current ? 0 : SETTLE_MS);
    isFirstLoad.current = false;
    return () => {
      wait.abort();
      clearTimeout(timer);
    };
  }, [load, failure]);

  useEffect(() => () => void pdf?.close(), [pdf]);

  function retry() {
    setPdf(undefined);
    setFailure(undefined);
  }

  return { pdf, failure, setFailure, retry };
}

function PdfPreviewLoader() {
  return (
    <Stack role="status" align="center" justify="center" gap="sm" flex={1} mih={200}>
      <Loader />
      <Text c="dimmed">{translate("Loading...")}</Text>
    </Stack>
  );
}

/** Fills its container with the pages of a PDF. A new `load` shows a new file, so keep it in `useCallback`. */
export function PdfViewer({ load }: { load: LoadPdf }) {
  const { pdf, failure, setFailure, retry } = useOpenPdf(load);
  if (failure) return <FailedState message="The document could not be shown" onRetry={retry} />;
  return (
    <div className={classes.viewer}>
      {pdf ? (
        pdf.pages.map((page) => <PageSheet key={page.number} page={page} onFailure={setFailure} />)
      ) : (
        <PdfPreviewLoader />
      )}
    </div>
  );
}
