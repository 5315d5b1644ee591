export { openThermalPrintDialog } from "./receipt/ThermalPrintDialog.tsx";
