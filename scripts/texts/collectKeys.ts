import { globSync, readFileSync } from "node:fs";
import { type ESTree, parseSync, Visitor } from "vite";

/** The page, and the shared tables whose labels it draws. */
const SOURCES = ["src/ui/**/*.{ts,tsx}", "src/shared/{periods,customAttributes,voucherTypes}.ts"];

/** Properties whose literal the kit or a screen translates when it draws them. */
const TEXT_PROPERTY =
  /^(label|title|header|placeholder|message|empty|description|hint|prompt|subtext|success|failure|unchanged|offline|refusal|\w+(Label|Title|Reason|Failure|Message))$/;

/** Calls whose literal arguments are shown: the lookup itself, toasts, columns, and errors, which end in a toast. */
const TEXT_CALL = /^(translate|requireOnline|notify\.\w+|\w+Column|Error)$/;

/** The column kinds of a report, whose first argument is the heading. */
const REPORT_COLUMN = /(^|\.)(text|date|money|tax|summed|rate|hsn|voucherType|quantity)$/;

/** The literals that an expression can stand for, on either side of a choice. */
function literalsOf(node: ESTree.Node | null | undefined): string[] {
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

function keysOfFile(path: string): string[] {
  const source = readFileSync(path, "utf8");
  const textOf = ({ start, end }: ESTree.Span) => source.slice(start, end);
  const keys: string[] = [];
  const named = (name: ESTree.Span, value: ESTree.Node | null) => {
    if (TEXT_PROPERTY.test(textOf(name))) keys.push(...literalsOf(value));
  };
  const called = (call: ESTree.CallExpression | ESTree.NewExpression) => {
    if (TEXT_CALL.test(textOf(call.callee))) keys.push(...call.arguments.flatMap(literalsOf));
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
  return keys;
}

/** Every key that the screens pass to `translate`, sorted. A text without a word needs no entry. */
export function collectKeys(): string[] {
  const files = globSync(SOURCES).filter((path) => !path.includes(".test."));
  return [...new Set(files.flatMap(keysOfFile))].filter((key) => /[a-z]{2}/i.test(key)).sort();
}
