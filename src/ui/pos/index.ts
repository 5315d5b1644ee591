export { openThermalPrintDialog, ThermalPrintDialog } from "./receipt/ThermalPrintDialog.tsx";
