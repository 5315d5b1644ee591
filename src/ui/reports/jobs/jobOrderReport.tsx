/*
 * Lists the jobs ordered in a chosen period, with their dates, amount and payment state, on screen
 * and as a CSV file. The choice of period and filters goes to a hook that reads the period's jobs
 * from the store and narrows them in memory. The jobs left over become the table's rows unchanged,
 * and the columns draw their values from the job itself.
 */
import { useMemo } from "react";
import type { LightJob } from "#shared/records/index.ts";
import { formatDate } from "#shared/time/dates.ts";
import { boundedDays, isWithinDays } from "#shared/time/periods.ts";
import { PaymentStatusBadge } from "#ui/core/kit/figures/PaymentStatusBadge.tsx";
import { type Query, skip, useQuery } from "#ui/core/store/querySlice.ts";
import { deliveredAt, expectedAt, JobStatusBadge, jobPaymentStatus, orderedAt, periodJobs } from "#ui/jobs/index.ts";
import { columnsOf } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { type ChosenId, partyFilter, productFilter } from "../frame/filters.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import type { Choice } from "../frame/report.ts";

interface Filters {
  partyData: ChosenId;
  productData: ChosenId;
}

/**
 * Party and product are not part of the query's arguments, so changing either one filters the list
 * already loaded. While the choice carries a prompt, the read is skipped.
 */
function useJobs({ bounds, filters: { partyData, productData }, prompt }: Choice<Filters>): Query<LightJob[]> {
  const query = useQuery(periodJobs, prompt ? skip : bounds);
  const data = useMemo(() => {
    const days = boundedDays(bounds);
    // Data that has not arrived stays undefined, so a pending read is not mistaken for an empty
    // list. An unset filter is falsy and lets all jobs through; the day test goes by the order
    // date.
    return query.data?.filter(
      (job) =>
        (!partyData || job.party_id === partyData) &&
        (!productData || job.product_id === productData) &&
        isWithinDays(orderedAt(job), days),
    );
  }, [query.data, bounds, partyData, productData]);
  return { ...query, data };
}

const { text, date, money } = columnsOf<LightJob>();

/**
 * A job without the date in question gets "-" in place of an empty text.
 */
const asDay = { write: (time: string | number | null | undefined) => formatDate(time, "DD/MM/YYYY") || "-" };

export default reportScreen<LightJob[], LightJob, Filters>({
  title: "Job Order Report",
  filters: { partyData: partyFilter, productData: productFilter },
  useData: useJobs,
  rowsOf: (jobs) => jobs,
  columns: [
    text("PARTY NAME", (job) => job.party?.name),
    text("PRODUCT", (job) => job.product?.name),
    text("SERVICE NO.", "reference_number"),
    text("STATUS", "status", { cell: (job) => <JobStatusBadge status={job.status} /> }),
    date("ORDERED DATE", orderedAt, asDay),
    date("EXPECTED DELIVERY DATE", expectedAt, asDay),
    date("ACTUAL DELIVERY DATE", deliveredAt, asDay),
    money("AMOUNT", (job) => job.voucher?.grand_total),
    text("PAYMENT STATUS", jobPaymentStatus, {
      align: "center",
      cell: (job) => <PaymentStatusBadge status={jobPaymentStatus(job)} />,
    }),
  ],
  isDense: true,
  empty: "No Job Order Report found.",
  csv: {
    baseName: "Job_Order_Report",
    filterTexts: (choice) => [
      ...periodTexts(choice),
      `Party: ${choice.filters.partyData || "All"}`,
      `Product: ${choice.filters.productData || "All"}`,
    ],
  },
});
