/*
 * Encodes one small sheet in several ways and expects `readCsv` to return the same table each
 * time, then checks content that must give null.
 */
import { expect, test } from "vitest";
import { readCsv } from "./csv.ts";

const sheet = (sign: string, name: string) =>
  `${sign}\r\nname${sign}code\r\n${sign} \r\n"${name}, ""Ltd"""${sign}007\r\n${sign}\r\n\r\n`;
const utf16 = (text: string) => Buffer.from(text, "utf16le");

test.each([
  ["UTF-8", "கடை दुकान", (text: string) => Buffer.from(text), ","],
  ["UTF-8 with a mark", "கடை", (text: string) => Buffer.from(`\uFEFF${text}`), ";"],
  ["UTF-16", "दुकान", (text: string) => utf16(`\uFEFF${text}`), "\t"],
  ["UTF-16 without a mark", "दुकान", utf16, ","],
  ["big-endian UTF-16", "दुकान", (text: string) => utf16(`\uFEFF${text}`).swap16(), ","],
  ["Windows-1252", "Café D’Souza", (text: string) => Buffer.from(text.replace("’", "\x92"), "latin1"), ";"],
])("a file in %s is read with its names intact", (_, name, encode, sign) => {
  // The header is at index 1 and the filled row at index 3, so `line` is 2: the blank row between
  // them counts, the one above the header does not.
  expect(readCsv(encode(sheet(sign, name)))).toEqual({
    header: ["name", "code"],
    rows: [{ line: 2, cells: [`${name}, "Ltd"`, "007"] }],
  });
});

// The first text leaves a quote open; the other two contain NUL characters.
test.each(['name\n"Open,1\nNext,2', "PK\x03\x04\x14\0\0\0", "\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1\0\0"])(
  "%j is not read",
  (text) => {
    expect(readCsv(Buffer.from(text, "latin1"))).toBeNull();
  },
);
