/*
 * Runs the two steps of an import as thunks: `checkFile` tests a parsed file against freshly
 * fetched records, and `sendFile` uploads it through the bridge. The check comes first, because
 * its result supplies the record count and the lead phone numbers that the upload carries. Both
 * take the same `Order`, whose kind picks the checks and the metadata. A failed fetch rejects the
 * check, and a failed upload is logged and thrown on to the caller.
 */
import type { CsvTable } from "#shared/files/csv.ts";
import type { CsvImportUpload } from "#shared/imports/jobs.ts";
import { importKinds } from "#shared/imports/kinds.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import {
  type MembershipPackage,
  membershipPackages,
  type PackageItem,
  products,
  selectActiveTaxList,
} from "#ui/catalogue/index.ts";
import { logError } from "#ui/core/bridge.ts";
import { dataUrlOf } from "#ui/core/kit/dataUrl.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { selectIsGstEnabled, selectSettings } from "#ui/core/settings/selectors.ts";
import type { AppDispatch, AppThunk, RootState } from "#ui/core/store/store.ts";
import { leadList } from "#ui/leads/index.ts";
import { partyChoices } from "#ui/parties/index.ts";
import { bridgeOf } from "../kinds.ts";
import type { ImportTarget } from "../lists.ts";
import {
  type CheckResult,
  checkLeadFile,
  checkMembershipFile,
  checkPartyFile,
  checkProductFile,
  checkVoucherFile,
} from "./checks.ts";
import { panels } from "./panels.ts";

/** What every membership of a file is billed on. */
export interface Offer {
  /**
   * Both fields may be missing while the user is still choosing; the membership check then marks
   * each row, and the metadata would carry null.
   */
  package?: MembershipPackage;
  plan?: PackageItem;
}

/**
 * The check and the upload must get the same order, or a file could be checked under one type and
 * sent under another.
 */
export type Order = ImportTarget & Offer;

export interface ChosenFile {
  name: string;
  /**
   * May be an empty string; the upload then says `text/csv`.
   */
  type: string;
  /** Read once, so what goes up is what was checked, even if the file is saved again meanwhile. */
  content: Blob;
  /**
   * Parsed form of `content`: the checks read this, the upload sends the blob, so both must come
   * from the same read.
   */
  table: CsvTable;
}

/**
 * Checks once, and a second time only if the user agrees to convert the leads whose numbers turn
 * up in the file.
 */
async function checkParties(table: CsvTable, dispatch: AppDispatch): Promise<CheckResult> {
  const leads = await dispatch(leadList.fetch()).unwrap();
  // Converted leads are left out, so their numbers no longer conflict with a party row.
  const mobiles = new Set(
    leads.filter((lead) => lead.lead_status !== "converted").map((lead) => matchKey(lead.mobile)),
  );
  // In this pass rows with a lead's number get an error. Two rows sharing one such number count as
  // two invalid rows but give one entry in `leadPhones`.
  const result = checkPartyFile(table, mobiles, false);
  // With no such numbers the length is 0 and no question is asked.
  const converts =
    result.leadPhones?.length &&
    (await confirm({
      title: "Import",
      message:
        "Some phone numbers already exist in leads. Do you want to convert those leads to parties during import?",
      confirmLabel: "OK",
    }));
  // Consent checks the table anew instead of removing errors from the first result, so the counts
  // and the error list stay in step.
  return converts ? checkPartyFile(table, mobiles, true) : result;
}

/**
 * The four lists load side by side, and one failing fetch fails the whole check.
 */
async function checkLeads(table: CsvTable, dispatch: AppDispatch): Promise<CheckResult> {
  const [catalogue, packages, parties, leads] = await Promise.all([
    dispatch(products.fetch()).unwrap(),
    dispatch(membershipPackages.fetch()).unwrap(),
    dispatch(partyChoices.fetch()).unwrap(),
    dispatch(leadList.fetch()).unwrap(),
  ]);
  // A lead may name a product or a package, so both go into one set. The codes pass through
  // `matchKey` because `checkLeadFile` looks them up in that form.
  const codes = [...catalogue.products, ...packages].map(({ code }) => matchKey(code));
  // A lead that has become a party since may stay in a list that is sent again. The server refuses only changes to it.
  const known = new Set(leads.map((lead) => matchKey(lead.mobile)));
  // With 9000000001 among leads and parties and 9000000002 among parties only, just the second is
  // kept, and only rows with that number are refused.
  const ofParties = parties.map((party) => matchKey(party.phone_number)).filter((phone) => !known.has(phone));
  return checkLeadFile(table, new Set(codes), new Set(ofParties));
}

/** Checks a file against the records as they are now, and asks what only the user can settle. */
export const checkFile =
  (order: Order, table: CsvTable): AppThunk<Promise<CheckResult>> =>
  async (dispatch, getState) => {
    // With GST switched off the list is empty, and the product and untaxed goods checks then raise
    // no tax warnings.
    const taxList = selectIsGstEnabled(getState()) ? selectActiveTaxList(getState()) : [];
    // Functions rather than values, so each list is fetched only for the kinds that need it.
    const readParties = () => dispatch(partyChoices.fetch()).unwrap();
    const readProducts = async () => (await dispatch(products.fetch()).unwrap()).products;
    // Nothing is returned after the switch, so a new kind needs a case here.
    switch (order.kind) {
      case "product":
        return checkProductFile(table, await readProducts(), taxList);
      case "party":
        return checkParties(table, dispatch);
      case "voucher":
        // The fallback must stay equal to the one in `metadataOf`, which tells the server the
        // type.
        return checkVoucherFile(table, order.voucherType ?? "sales_invoice", {
          parties: await readParties(),
          products: await readProducts(),
          taxList,
        });
      case "membership":
        return checkMembershipFile(table, order, taxList, await readParties());
      case "lead":
        return checkLeads(table, dispatch);
    }
  };

function metadataOf(order: Order, { leadPhones }: CheckResult, state: RootState) {
  // `package` is a reserved word in modules and can't name a variable, hence `owner`. The defaults
  // apply only to undefined fields.
  const { partyType = "customer", voucherType = "sales_invoice", package: owner, plan } = order;
  // The entries for all kinds are built before one is picked, so none of them may throw when the
  // order is of another kind.
  return {
    product: { tax_list: selectActiveTaxList(state) },
    party: { party_type: partyType, convert_lead_mobiles: leadPhones },
    voucher: { voucher_type: voucherType },
    membership: {
      due_days: selectSettings(state).due_days,
      package: owner ? { code: owner.code, name: owner.name } : null,
      plan: plan ? { code: plan.code, name: plan.name, unit: plan.unit } : null,
    },
    lead: {},
  }[order.kind];
}

/**
 * Cuts everything up to the first comma: `data:text/csv;base64,QUJD` becomes `QUJD`. Base64 itself
 * contains no comma.
 */
const base64Of = async (content: Blob) => (await dataUrlOf(content)).replace(/^.*?,/, "");

/** The job's status follows as an event, before this answers. */
export const sendFile =
  (order: Order, file: ChosenFile, result: CheckResult): AppThunk<Promise<void>> =>
  async (_, getState) => {
    const { kind } = order;
    // Reading the blob lies inside the try as well, so a failure there is logged like a failed
    // upload.
    try {
      const csvUpload: CsvImportUpload = {
        fileName: file.name,
        mimeType: file.type || "text/csv",
        base64: await base64Of(file.content),
        recordCount: result.recordCount,
        importType: kind,
        metadata: { user_id: selectUserId(getState()), ...metadataOf(order, result, getState()) },
      };
      const answer = await bridgeOf(kind).send({ csvUpload });
      // A refusal arrives as an ordinary answer. Throwing it sends refusals and broken calls down
      // the same path, and an empty message falls back to the kind's label.
      if (!answer.success) throw new Error(answer.message || `${importKinds[kind].label} import failed`);
    } catch (error) {
      // Logged here and thrown on, so the caller still has to handle the failure.
      logError(panels[kind].logAs, error);
      throw error;
    }
  };
