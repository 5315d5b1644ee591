/** A day of a shop in Tamil Nadu whose bills are made and saved as the voucher form and the counter do it. */

import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { homeStateOf } from "#shared/gst/states.ts";
import { taxes } from "#shared/gst/taxes.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { type Bill, type BillParty, newBill, walkInParty } from "#ui/vouchers/sale/bill.ts";
import { cartItemFromProduct, type Sellable } from "#ui/vouchers/sale/cartItems.ts";
import { finishSale } from "#ui/vouchers/sale/finishSale.ts";
import { setParty } from "#ui/vouchers/sale/header.ts";
import { addItem, changeLine } from "#ui/vouchers/sale/lines.ts";
import { createTestBackend, dataOf } from "./backend.ts";
import { partyForm, productForm } from "./books.ts";

/**
 * Without a third entry, `enter` takes the discount as 0.
 */
type Line = [product: Sellable, quantity: number, discountPercent?: number];

// The business has set no place of supply, so its GSTIN tells its state.
const settings: BusinessSettings = { gstin: "33CCCCC0000C1Z5" };
/**
 * The home state comes out as 33, the place of supply that Asha gets too, while Dev gets 29, so
 * the bills cover buyers inside and outside the state.
 */
const rules = { taxList: taxes, isGstEnabled: true, homeState: homeStateOf(settings), priceListItems: [] };

/**
 * The products and buyers are saved first, because the bills are built from the saved records. The
 * answer includes the backend's `api` and `db`, so a caller can go on working in the same books.
 */
export async function enterBills() {
  const { api, db } = await createTestBackend({ appConfig: { settings } });

  // `is_tax_included` decides what a price means: milk at 105 is 100 plus 5 % of tax, while cola
  // at 50 comes to 70 after 28 % and 12 %.
  async function product(name: string, hsn: number, sale_price: number, tax_code: string, is_tax_included: 0 | 1) {
    const products = { ...productForm(name, 100), unit: "PCS", hsn, sale_price, tax_code, is_tax_included };
    return dataOf(await api.createProduct({ products }));
  }
  const milk = await product("Milk powder", 402, 105, "GST_5", 1);
  const soap = await product("Soap", 3401, 100, "GST_18", 1);
  const cola = await product("Cola", 2202, 50, "GST_28_CESS_12", 0);
  const rice = await product("Rice", 1006, 60, "GST_EXEMPT", 0);

  // A GSTIN begins with the code of its state, so one that starts with 29 gives a place of supply
  // of 29.
  async function buyer(name: string, phone_number: string, gstin: string) {
    const place_of_supply = Number(gstin.slice(0, 2));
    return dataOf(await api.saveParty({ ...partyForm(name), phone_number, gstin, place_of_supply }));
  }
  const asha = await buyer("Asha", "9000000001", "33AAAAA0000A1Z5");
  const dev = await buyer("Dev", "9000000002", "29BBBBB0000B1Z5");

  // `fields` are merged in after the lines are built. They therefore override defaults such as
  // `markAsPaid`, and `finishSale` is the first step to see their charges, discounts and points.
  async function enter(type: VoucherType, party: BillParty, lines: Line[], fields: Partial<Bill>) {
    let bill = setParty({ ...newBill(type), markAsPaid: true }, party, rules);
    for (const [index, [sold, quantity, item_discount = 0]] of lines.entries()) {
      bill = addItem(bill, cartItemFromProduct(sold, type), rules);
      bill = changeLine(changeLine(bill, index + 1, { quantity }, rules), index + 1, { item_discount }, rules);
    }
    return dataOf(await api.saveSalesOrder(finishSale({ ...bill, ...fields }, { settings, userId: 1 })));
  }

  // The awaits run one after another, so the vouchers are saved in the order written. The return
  // comes to 126: 2 × 50 less 10 % is 90, plus 40 % of tax and cess.
  const vouchers = [
    // 1,050 + 1,260 + 300, less 5 % for a member, plus freight: 2,520.
    await enter(
      "sales_invoice",
      asha,
      [
        [milk, 10],
        [cola, 20, 10],
        [rice, 5],
      ],
      {
        voucher_number: "S1",
        memberPricing: { product_name: "Gold", discount_rate: 5, expiry_at: null, isApplied: true },
        charges: [{ charge_type: "Freight", charge_value: 40.5 }],
        markAsPaid: false,
        payment: { amount: 1000, mode: "cash", reference_number: "" },
      },
    ),
    // 100 + 105, less 10 % on the order, rounded: 185.
    await enter(
      "sales_invoice",
      walkInParty,
      [
        [soap, 1],
        [milk, 1],
      ],
      {
        voucher_number: "S2",
        orderDiscount: { type: "rate", value: 10 },
        isRoundedOff: true,
      },
    ),
    // 700, less 50 points: 650.
    await enter("sales_invoice", dev, [[cola, 10]], {
      voucher_number: "S3",
      redemption: { availablePoints: 50, exchangeRate: 1 },
    }),
    await enter("sales_return", asha, [[cola, 2, 10]], { voucher_number: "R1" }),
  ];
  return { api, db, settings, vouchers, asha };
}
