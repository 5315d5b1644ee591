/*
 * Shows the PDF of a statement and offers it for download and printing. The address arrives in the
 * router's location state and passes `webAddress` first, so a missing one, or one that is not http
 * or https, leads to the empty state without the two tools. The viewer, the download and the print
 * button share one `load` callback, and each call of it asks the back end for the content again.
 */
import { Button } from "@mantine/core";
import { IconAlertTriangle, IconDownload, IconPrinter } from "@tabler/icons-react";
import { useCallback } from "react";
import { useLocation, useNavigate } from "react-router";
import { api } from "#ui/core/bridge.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { downloadFile } from "#ui/core/kit/download.ts";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { PdfViewer } from "#ui/core/kit/pdf/PdfViewer.tsx";
import { printPdf } from "#ui/core/kit/pdf/printPdf.ts";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { webAddress } from "../webAddress.ts";

/** The back end fetches the file, so the server's address is never opened in a frame or a window of the page. */
async function loadPdf(url: string | undefined): Promise<Blob> {
  const content = await api.fetchRemoteImage({ url });
  // An empty answer is turned into an error, so the viewer, the download and the print never go on
  // with a blank document.
  if (!content) throw new Error("The document could not be shown");
  return (await fetch(content)).blob();
}

export default function StatementPreviewPage() {
  const navigate = useNavigate();
  const pdfUrl = webAddress(useLocation().state?.pdfUrl)?.href;
  // The function stays the same while the address does, so a new render alone does not hand the
  // viewer another `load`.
  const load = useCallback(() => loadPdf(pdfUrl), [pdfUrl]);
  const goBack = () => navigate(-1);

  const download = async () => downloadFile(await load(), `Statement_${Date.now()}.pdf`);
  const actions = pdfUrl && (
    <>
      <ToolButton label="Download PDF" icon={IconDownload} onClick={download} />
      <ToolButton label="Print PDF" icon={IconPrinter} primary onClick={async () => printPdf(await load())} />
    </>
  );

  return (
    <Page title="Statement Preview" onBack={goBack} actions={actions}>
      {pdfUrl ? (
        <section aria-label={translate("Statement PDF Preview")} style={{ display: "contents" }}>
          <PdfViewer load={load} />
        </section>
      ) : (
        <EmptyState icon={IconAlertTriangle} message="Failed to load statement. No PDF URL found.">
          <Button variant="default" onClick={goBack}>
            {translate("Go Back")}
          </Button>
        </EmptyState>
      )}
    </Page>
  );
}
