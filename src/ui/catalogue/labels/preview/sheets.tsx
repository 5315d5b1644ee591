/*
 * Lays a run of label slots out for a roll or for A4 paper, or lists them as table rows. On both
 * papers each slot becomes one box around a preview. A roll label carries its own size in
 * millimetres, while an A4 label takes its size from the grid cell it falls into. The table shows
 * one page of the run and numbers its rows from the offset it is given.
 */
import { Table } from "@mantine/core";
import { translate } from "#ui/i18n/index.ts";
import { a4Grid, type LabelSlot, type LabelStyle, priceOf } from "../labelRun.ts";
import { BarcodeLabelPreview } from "./BarcodeLabelPreview.tsx";

interface SheetProps {
  slots: LabelSlot[];
  style: LabelStyle;
}

/**
 * The copy index keeps several copies of one product apart, as the result serves both as React key
 * and as element id.
 */
const idOf = ({ product, copyIndex }: LabelSlot) => `bulk-barcode-label-${product.id}-${copyIndex}`;

function Labels({ slots, style, isA4 }: SheetProps & { isA4?: boolean }) {
  const size = isA4 ? undefined : { width: `${style.width}mm`, height: `${style.height}mm` };
  return slots.map((slot) => (
    <div key={idOf(slot)} id={idOf(slot)} className="bulk-barcode-item" style={size}>
      <BarcodeLabelPreview product={slot.product} style={style} isA4={isA4} />
    </div>
  ));
}

export function RollSheet(sheet: SheetProps) {
  return (
    <div className="bulk-barcode-sheet bulk-barcode-sheet-label">
      <Labels {...sheet} />
    </div>
  );
}

export function A4Sheet({ slots, style }: SheetProps) {
  const { columns, cellWidth, cellHeight } = a4Grid(style);
  const grid = { gridTemplateColumns: `repeat(${columns}, ${cellWidth}mm)`, gridAutoRows: `${cellHeight}mm` };
  // Blank cells fill up the last row. With 4 columns and 10 slots, 10 % 4 is 2, so columns 2 and 3
  // remain and two blanks follow. With 8 slots the remainder is 0, and slicing from 4 leaves none.
  const emptyColumns = [...Array(columns).keys()].slice(slots.length % columns || columns);
  return (
    <div className="bulk-barcode-sheet-a4" style={grid}>
      <Labels slots={slots} style={style} isA4 />
      {emptyColumns.map((column) => (
        <div key={column} />
      ))}
    </div>
  );
}

export function OpenLabelPreviewTable({ slots, offset }: { slots: LabelSlot[]; offset: number }) {
  return (
    <Table withTableBorder withColumnBorders layout="fixed" bg="white">
      <Table.Thead bg="gray.0">
        <Table.Tr>
          <Table.Th w={64}>{translate("S.No")}</Table.Th>
          <Table.Th>{translate("Product Name")}</Table.Th>
          <Table.Th w="30%">{translate("Barcode")}</Table.Th>
          <Table.Th w={120} ta="right">
            {translate("MRP")}
          </Table.Th>
        </Table.Tr>
      </Table.Thead>
      <Table.Tbody style={{ overflowWrap: "anywhere" }}>
        {slots.map((slot, index) => (
          <Table.Tr key={idOf(slot)}>
            <Table.Td>{offset + index + 1}</Table.Td>
            <Table.Td>{slot.product.name || "-"}</Table.Td>
            <Table.Td ff="monospace">{slot.product.code}</Table.Td>
            <Table.Td ta="right">{`Rs. ${priceOf(slot.product)}`}</Table.Td>
          </Table.Tr>
        ))}
      </Table.Tbody>
    </Table>
  );
}
