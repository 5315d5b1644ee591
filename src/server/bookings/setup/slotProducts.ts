import type { SlotRow } from "#shared/records/bookings.ts";
import { to24HourTime } from "#shared/time/clockTime.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import type { Books } from "../../frame/books/books.ts";
import { findLiveRecord } from "../../frame/books/records.ts";
import { requireBlock, type StoredBlock } from "./reads.ts";

/** The service code for the use of a sports or recreation facility. */
const FACILITY_SAC = "999652";

/** "Yoga Hall" from six gives yoga_hall_06:00_07:30. Invoices restore only first letters, so "VIP" keeps its capitals. */
function productName(blockName: string, slot: SlotRow): string {
  const words = blockName.split(/[\s_]+/).filter(Boolean);
  const lowered = words.map((word) => word.replace(/^\p{Lu}(?!\p{Lu})/u, (letter) => letter.toLowerCase()));
  return [...lowered, to24HourTime(slot.start_time), to24HourTime(slot.end_time)].join("_");
}

function productOf(block: StoredBlock, slot: SlotRow) {
  return {
    ...slot.product,
    type: "service",
    name: productName(block.name, slot),
    code: `SLOT${slot.id}`,
    hsn: FACILITY_SAC,
    unit: "NOS",
    cost_price: 0,
    tax_code: block.tax_code,
    is_tax_included: block.is_tax_included,
    is_slot: 1,
    is_sample_data: block.is_sample_data,
  };
}

/** Each slot is sold as a service product. This writes those of a block that are missing or out of step. */
export function updateSlotProducts(books: Books, blockId: number): void {
  const block = requireBlock(books.db, blockId);
  for (const slot of block.block_slots) {
    const product = productOf(block, slot);
    const stored = findLiveRecord(books.db, "catalog_product", product.id)?.data;
    if (stored && Object.entries(product).every(([column, value]) => stored[column] === value)) continue;
    const authors = { created_by: books.user.id, updated_by: books.user.id };
    books.save("catalog_product", { ...product, ...authors, updated_at: nowTimestamp() });
  }
}

/** A sample block whose slots or prices a user changes is the business's own, as one that is edited on its form. */
export function keepBlock(books: Books, blockId: number): void {
  books.db.run("UPDATE blocks SET is_sample_data = 0 WHERE id = ?", blockId);
  updateSlotProducts(books, blockId);
}
