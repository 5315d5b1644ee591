/*
 * Shows one stored voucher in a chosen print layout, with its tools above and a side list of its
 * neighbours. The id in the address drives both halves: the side list marks it as current, and the
 * loaded voucher is handed to the layout and also back to the side list. The layout choice comes
 * first in the chain, since it decides whether reward points are fetched before the document is
 * built.
 */
import { Group, Stack, Text } from "@mantine/core";
import { IconDownload, IconPencil, IconPrinter, IconTransform, IconTrash } from "@tabler/icons-react";
import { useLocation, useNavigate, useParams } from "react-router";
import type { VoucherGraph } from "#shared/records/index.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { useCollapsedSidebar } from "#ui/core/kit/page/useCollapsedSidebar.ts";
import { FailedState, LoadingState } from "#ui/core/kit/states.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { LayoutSelect, useChosenLayout, useLayoutDocument, voucherLayouts } from "#ui/invoices/index.ts";
import { pointsOfSale, rewardNotes } from "#ui/parties/index.ts";
import { convertPath, familyOf, isCombined, type ListType, listPath } from "../families.ts";
import { isConvertible } from "../view/guards.ts";
import { useViewedVoucher, type ViewedVoucher } from "../view/useViewedVoucher.ts";
import { useVoucherSteps } from "../view/useVoucherSteps.ts";
import type { ViewState } from "../view/viewedVoucher.ts";
import { VoucherSideList } from "./VoucherSideList.tsx";

/**
 * The keys match those of `combinedLists`, so `isCombined` narrows a list to a valid key here; a
 * single type such as "quote" takes its title from its family instead, "Manage Quotation".
 */
const combinedTitles = { all_sales: "Manage All Sales", all_purchase: "Manage All Purchase" };

/** Only the server knows the points, and no figure is better than a wrong one. */
function useRewardPoints(voucher: VoucherGraph, arePrinted = false) {
  // Ends up as false or an empty id unless the layout prints points and this is a sales invoice
  // with a party; `|| skip` below turns each such case into no query.
  const partyId = arePrinted && voucher.type === "sales_invoice" && voucher.party_id;
  const { data, error } = useQuery(rewardNotes, partyId || skip);
  // An error wins even when data is present, so the layout then gets undefined points.
  return data && !error ? pointsOfSale(data, voucher) : undefined;
}

function ShownLayout({ voucher, printed, onDeleted }: ViewedVoucher & { onDeleted(): unknown }) {
  // Used only to convert: quote 12 leads to `/voucher/sales_invoice/create?convert=12`.
  const navigate = useNavigate();
  const layout = useChosenLayout(voucherLayouts);
  const rewardPoints = useRewardPoints(voucher, layout.printsRewards);
  const { view, download, print } = useLayoutDocument(layout, { ...printed, rewardPoints }, useSettings());
  const { edit, mayDelete, remove } = useVoucherSteps(voucher);
  return (
    <>
      <Group gap="sm">
        {mayDelete && <ToolButton label="Delete" icon={IconTrash} color="red" onClick={() => remove(onDeleted)} />}
        <ToolButton label="Edit" icon={IconPencil} onClick={edit} />
        <ToolButton label="Download PDF" icon={IconDownload} onClick={download} />
        <ToolButton label="Print Pdf" icon={IconPrinter} onClick={print} />
        {voucher.type === "quote" && isConvertible(voucher) && (
          <ToolButton
            label="Convert to Sales"
            primary
            icon={IconTransform}
            onClick={() => navigate(convertPath(voucher))}
          />
        )}
        <LayoutSelect layouts={voucherLayouts} ml="auto" />
      </Group>
      {view}
    </>
  );
}

/** A voucher in one of the older layouts, beside the others of its list. */
export function InvoiceLayoutViewPage({ list }: { list: ListType }) {
  const navigate = useNavigate();
  const id = Number(useParams().id);
  // Router state is null when the page is opened straight from its address, hence the empty
  // object; the flag is then undefined.
  const { isServiceInvoice }: ViewState = useLocation().state ?? {};
  const { data: viewed, error, refresh } = useViewedVoucher(id, isServiceInvoice);
  // Serves both the page's back button and a finished deletion, after which this address has no
  // voucher to show.
  const back = () => navigate(listPath(list));
  useCollapsedSidebar();

  // Keying the layout by id remounts it for another voucher, so no component state carries over. A
  // loaded voucher takes precedence over an error, so the failure message appears only when there
  // is nothing to show.
  return (
    <Page
      title={isCombined(list) ? combinedTitles[list] : familyOf(list).titles.manage}
      beside={viewed && <Text fw={600} c="dimmed">{`#${viewed.voucher.voucher_number}`}</Text>}
      onBack={back}
    >
      <Group flex={1} mih={0} gap="sm" align="stretch" wrap="nowrap">
        <VoucherSideList list={list} currentId={id} current={viewed?.voucher} />
        <Stack flex={1} miw={0} gap="sm">
          {viewed && <ShownLayout key={id} {...viewed} onDeleted={back} />}
          {!viewed && (error ? <FailedState message={error} onRetry={refresh} /> : <LoadingState />)}
        </Stack>
      </Group>
    </Page>
  );
}
