import { reportScreen } from "../frame/ReportScreen.tsx";
import reservationSummary from "./reservationSummary.ts";

/** The same figures over the usual periods. */
export default reportScreen({ ...reservationSummary.report, title: "Slot Summary", periods: undefined });
