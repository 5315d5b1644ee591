/*
 * Draws a membership's bill in one of two looks, "ruled" or open. The voucher and settings become
 * one invoice, which is bundled with the layout and the taxes to show, and every block receives
 * that same bundle. The look moves the facts and chooses the foot, while the parties and the item
 * table stand in the same order in both.
 */
import { isSameState } from "#shared/gst/placeOfSupply.ts";
import { homeStateOf } from "#shared/gst/states.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { translate } from "#ui/i18n/index.ts";
import { chargedTaxes } from "../../model/rows.ts";
import type { VoucherViewRecord } from "../../model/voucherView.ts";
import { sheetInvoice } from "../sheetInvoice.ts";
import type { BillProps } from "./bill.ts";
import { AmountInWords, Bank, Business, Facts, Parties, Signature, Terms, TotalsList, Upi } from "./blocks.tsx";
import type { MembershipLayout } from "./layouts.ts";
import classes from "./MembershipSheet.module.css";
import { ItemTable, LineTaxes } from "./tables.tsx";

/**
 * Stacks full-width rows and has the taxes of the lines, but no list of totals.
 */
function RuledFoot(bill: BillProps) {
  return (
    <>
      <LineTaxes {...bill} />
      <div className={classes.columns}>
        <AmountInWords {...bill} />
      </div>
      <div className={classes.columns}>
        <Bank {...bill} />
        <Upi {...bill} />
      </div>
      <div className={classes.columns}>
        <Terms {...bill} />
        <Signature {...bill} />
      </div>
    </>
  );
}

/**
 * Sets two stacks side by side, with the list of totals at the top of the second and no table of
 * line taxes.
 */
function OpenFoot(bill: BillProps) {
  return (
    <div className={classes.columns}>
      <div className={classes.stack}>
        <Bank {...bill} />
        <Upi {...bill} />
        <Terms {...bill} />
      </div>
      <div className={classes.stack}>
        <TotalsList {...bill} />
        <AmountInWords {...bill} />
        <Signature {...bill} />
      </div>
    </div>
  );
}

interface MembershipSheetProps {
  voucher: VoucherViewRecord;
  settings: BusinessSettings;
  subscriptionNumber: string;
  layout: MembershipLayout;
}

/** A membership's bill as markup, to be put on a `Sheet`. */
export function MembershipSheet({ voucher, settings, subscriptionNumber, layout }: MembershipSheetProps) {
  const invoice = sheetInvoice(voucher, settings);
  // Without any tax, only the place of supply tells which ones to head the table with.
  const { tax, igst } = invoice.totals;
  // Once tax was charged, the stored IGST decides, even if the place of supply would say
  // otherwise.
  const isInterState = tax > 0 ? igst > 0 : !isSameState(voucher.place_of_supply, homeStateOf(settings));
  const bill = { invoice, layout, taxes: chargedTaxes(invoice, isInterState) };
  const facts = <Facts {...bill} subscriptionNumber={subscriptionNumber} />;
  // In the ruled look the facts share a row with the business; otherwise they follow below it.
  const isRuled = layout.look === "ruled";
  // An invoice without a title becomes a tax invoice, a bill of supply keeps its name, and any
  // other title is replaced by "INVOICE".
  const untaxedTitle = invoice.title === "BILL OF SUPPLY" ? "BILL OF SUPPLY" : "INVOICE";
  const title = translate(invoice.title ? untaxedTitle : "TAX INVOICE");
  return (
    <article className={classes.sheet} data-look={layout.look} aria-label={title}>
      <header>
        <b>{title}</b>
        <span>{translate("ORIGINAL FOR RECIPIENT")}</span>
      </header>
      <div className={classes.columns}>
        <Business {...bill} />
        {isRuled && facts}
      </div>
      {!isRuled && facts}
      <Parties {...bill} />
      <ItemTable {...bill} />
      {isRuled ? <RuledFoot {...bill} /> : <OpenFoot {...bill} />}
    </article>
  );
}
