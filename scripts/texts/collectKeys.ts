import { globSync, readFileSync } from "node:fs";
import { type ESTree, parseSync, Visitor } from "vite";

/** Where a text stands in the code: under which names, and as an argument of which calls. */
interface Source {
  files: string[];
  names: RegExp;
  calls: RegExp;
  /** Tells a text from the codes and signs that stand in the same places. */
  wording: RegExp;
}

const sources: Source[] = [
  // The page, and the shared tables whose labels it draws. Its errors end in a toast.
  {
    files: [
      "src/ui/**/*.{ts,tsx}",
      "src/shared/{customAttributes,documents/voucherTypes,errors,files/csv,files/formats,jobs,labels/*,leave,time/periods}.ts",
    ],
    names:
      /^(labels?|titles?|subtitle|header|placeholder|message|empty|description|hint|prompt|subtext|button|success|failure|unchanged|offline|refusal|\w+(Labels?|Titles?|Reason|Failure|Message))$/,
    calls:
      /^(translate|requireOnline|notify\.\w+|\w+Column|textFilter|Error|savedData|attempt|endSignIn|checkTaxInUse|offerDraft)$/,
    wording: /[a-z]{2}/i,
  },
  // The built-in taxes that are named by a word, not by their rate.
  { files: ["src/shared/gst/taxes.ts"], names: /^label$/, calls: /^$/, wording: /^[a-z]+$/i },
  // What is wrong with a row of an import, but not the name of its field.
  {
    files: ["src/shared/imports/templates.ts", "src/ui/imports/panel/checks.ts"],
    names: /^\w+Message$/,
    calls: /^(rule|addError)$/,
    wording: /^[A-Z]/,
  },
  // What the back end and the server refuse in everyday work, and what the server reports as done.
  {
    files: [
      "src/backend/handlers/{categories,parties,payments,printing,products,vouchers}/**/*.ts",
      "src/backend/printing/**/*.ts",
      "src/backend/session/storageTrouble.ts",
      "src/shared/sync/resourceIds.ts",
      "src/server/!(sampleData)/**/*.ts",
      "src/server/sampleData/area.ts",
    ],
    names: /^\w+Message$/,
    calls: /^(Refusal|refused|invalid|conflict|forbidden|Error)$/,
    wording: / /,
  },
];

/** Tests, the first-run tour and the printed invoices are in English whatever the language. */
export const ALWAYS_ENGLISH = /\.test\.|signin.tour|invoices.(blocks|model|themes)/;

/** A name in the plural holds a table, all of whose values are texts. */
const TEXT_TABLE = /(label|title)s$/i;

/** The column kinds of a report, whose first argument is the heading. */
const REPORT_COLUMN = /(^|\.)(text|itemName|date|money|tax|summed|rate|hsn|voucherType|quantity)$/;

/** The literals that an expression can stand for, on either side of a choice. */
export function literalsOf(node: ESTree.Node | null | undefined): string[] {
  switch (node?.type) {
    case "Literal":
      return typeof node.value === "string" ? [node.value] : [];
    case "ConditionalExpression":
      return [node.consequent, node.alternate].flatMap(literalsOf);
    case "LogicalExpression":
      return [node.left, node.right].flatMap(literalsOf);
    case "ParenthesizedExpression":
    case "JSXExpressionContainer":
      return literalsOf(node.expression);
    default:
      return [];
  }
}

function literalsOfTable(node: ESTree.Node | null): string[] {
  switch (node?.type) {
    case "ArrayExpression":
      return node.elements.flatMap(literalsOfTable);
    case "ObjectExpression":
      return node.properties.flatMap(literalsOfTable);
    case "Property":
      return literalsOfTable(node.value);
    case "MemberExpression":
      return literalsOfTable(node.object);
    case "TSAsExpression":
      return literalsOfTable(node.expression);
    default:
      return literalsOf(node);
  }
}

function keysOfFile(path: string, { names, calls, wording }: Source): string[] {
  const source = readFileSync(path, "utf8");
  const textOf = ({ start, end }: ESTree.Span) => source.slice(start, end);
  const keys: string[] = [];
  const named = (target: ESTree.Span, value: ESTree.Node | null) => {
    // A declaration's span takes in its type.
    const name = textOf(target).replace(/:.*/s, "");
    if (!names.test(name)) return;
    keys.push(...(TEXT_TABLE.test(name) ? literalsOfTable(value) : literalsOf(value)));
  };
  const called = (call: ESTree.CallExpression | ESTree.NewExpression) => {
    if (calls.test(textOf(call.callee))) keys.push(...call.arguments.flatMap(literalsOf));
    if (path.includes("reports") && REPORT_COLUMN.test(textOf(call.callee)))
      keys.push(...literalsOf(call.arguments[0]));
  };
  new Visitor({
    CallExpression: called,
    NewExpression: called,
    JSXAttribute: ({ name, value }) => named(name, value),
    Property: ({ key, value }) => named(key, value),
    AssignmentPattern: ({ left, right }) => named(left, right),
    VariableDeclarator: ({ id, init }) => named(id, init),
  }).visit(parseSync(path, source).program);
  return keys.filter((key) => wording.test(key));
}

/** Every piece of text in the code, whatever it serves, with a file that holds it. */
export function literalsInCode(): Map<string, string> {
  const found = new Map<string, string>();
  for (const path of globSync("src/{ui,shared,backend,server}/**/*.{ts,tsx}")) {
    if (path.includes(".test.")) continue;
    const { program } = parseSync(path, readFileSync(path, "utf8"));
    new Visitor({ Literal: ({ value }) => void (typeof value === "string" && found.set(value, path)) }).visit(program);
  }
  return found;
}

/** Every key that the screens pass to `translate`, sorted. */
export function collectKeys(): string[] {
  const keys = sources.flatMap((source) =>
    globSync(source.files).flatMap((path) => (ALWAYS_ENGLISH.test(path) ? [] : keysOfFile(path, source))),
  );
  return [...new Set(keys)].sort();
}
