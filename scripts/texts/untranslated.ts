import { globSync, readFileSync } from "node:fs";
import { type ESTree, parseSync, Visitor } from "vite";
import { ALWAYS_ENGLISH, literalsOf } from "./collectKeys.ts";

/** The fields in which the elements of a library, and HTML's own, take a text. */
const TEXT_FIELD = /^(label|title|placeholder|description|error|alt)$|(label|title|message|placeholder)$/i;

/** Tells words from codes such as PDF, keys such as Ctrl+P, signs and units. */
const WORDING = /(^|\s)(?!(min|kcal)\b)[A-Za-z][a-z]{2,}([\s.,:;!?]|$)/;

/** These too are in English on purpose, or in part: other printed sheets, and what is drawn after a crash. */
const ENGLISH_SHEETS = /invoices.layouts|Ticket\.tsx|CrashFallback/;

/** The pieces of text that are drawn as they stand, those around a value included. */
function plainTexts(node: ESTree.Node | null): string[] {
  if (node?.type === "JSXExpressionContainer") return plainTexts(node.expression);
  return node?.type === "TemplateLiteral" ? node.quasis.map(({ value }) => value.raw) : literalsOf(node);
}

/** The plain texts in a field, or in the options and records that it lists. */
function textsOfField(name: string, value: ESTree.Node | null): string[] {
  switch (value?.type) {
    case "JSXExpressionContainer":
      return textsOfField(name, value.expression);
    case "ArrayExpression":
      return value.elements.flatMap((element) => textsOfField(name, element));
    case "ObjectExpression":
      return value.properties.flatMap((entry) =>
        entry.type === "Property" && entry.key.type === "Identifier" ? textsOfField(entry.key.name, entry.value) : [],
      );
    default:
      return TEXT_FIELD.test(name) ? plainTexts(value) : [];
  }
}

/** The texts of one module that stay English: only the kit's own elements translate what they are given. */
export function untranslatedTexts(path: string, source: string): string[] {
  const texts: string[] = [];
  const fromLibraries = new Set<string>();
  new Visitor({
    ImportDeclaration({ source: { value: module }, specifiers }) {
      if (!/^[.#]/.test(module)) for (const { local } of specifiers) fromLibraries.add(local.name);
    },
    JSXOpeningElement({ name, attributes }) {
      const tag = source.slice(name.start, name.end);
      if (!/^[a-z]/.test(tag) && !fromLibraries.has(tag.replace(/\..*/, ""))) return;
      for (const field of attributes) {
        if (field.type === "JSXAttribute") {
          texts.push(...textsOfField(source.slice(field.name.start, field.name.end), field.value));
        }
      }
    },
    JSXText: ({ value }) => void texts.push(value.trim()),
    JSXElement: ({ children }) => void texts.push(...children.flatMap(plainTexts)),
  }).visit(parseSync(path, source).program);
  return texts.filter((text) => WORDING.test(text)).map((text) => `${path}: ${text}`);
}

export const untranslatedInPage = (): string[] =>
  globSync("src/ui/**/*.tsx")
    .filter((path) => !ALWAYS_ENGLISH.test(path) && !ENGLISH_SHEETS.test(path))
    .flatMap((path) => untranslatedTexts(path, readFileSync(path, "utf8")));
