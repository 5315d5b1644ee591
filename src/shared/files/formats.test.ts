/*
 * Runs `judgeFile` over made-up file contents, one table row per case, covering signatures, the
 * formats each purpose allows and both sides of the size limits.
 */
import { expect, test } from "vitest";
import { type FilePurpose, judgeFile } from "./formats.ts";

/**
 * Latin-1 turns each character into one byte, so escapes such as \xff arrive unchanged and `size`
 * counts bytes. Padding with spaces leaves the signature at the front.
 */
const file = (content: string, size = content.length) => Buffer.from(content.padEnd(size), "latin1");
const PNG = "\x89PNG\r\n\x1a\n";
const MEGABYTE = 1024 * 1024;

test("a file is judged by its content, its purpose and its size", () => {
  const cases: [Buffer, FilePurpose, expected: string][] = [
    [file("\xff\xd8\xff\xe0 %PDF-"), "photo", "jpg"],
    [file("GIF89a"), "photo", "gif"],
    [file("RIFF\n\0\0\0WEBPVP8"), "photo", "webp"],
    [file(PNG, 5 * MEGABYTE), "photo", "png"],
    [file(PNG, 5 * MEGABYTE + 1), "photo", "less than 5MB"],
    [file("%PDF-1.7"), "photo", "Only image files"],
    [file('<svg xmlns="http://www.w3.org/2000/svg"><script/></svg>'), "photo", "Only image files"],
    [file(""), "photo", "Only image files"],
    [file("\n%PDF-1.7", 10 * MEGABYTE), "trainingPlan", "pdf"],
    [file("%PDF-1.7", 10 * MEGABYTE + 1), "trainingPlan", "less than 10MB"],
    [file("PK\x03\x04 w word/document.xml"), "trainingPlan", "docx"],
    [file("PK\x03\x04 xl/workbook.xml"), "trainingPlan", "Only PDF"],
    [file(`\xd0\xcf\x11\xe0${Buffer.from("WordDocument", "utf16le").toString("latin1")}`), "trainingPlan", "doc"],
    [file("\xd0\xcf\x11\xe0 an installer"), "trainingPlan", "Only PDF"],
    [file("GIF89a"), "memberCard", "not a PNG"],
  ];
  for (const [bytes, purpose, expected] of cases) {
    const verdict = judgeFile(bytes, purpose);
    // `expected` is either an extension or part of a fault message. The messages write formats in
    // capitals, so an unexpected fault cannot match a lowercase extension.
    if ("format" in verdict) expect(verdict.format).toBe(expected);
    else expect(verdict.fault).toContain(expected);
  }
});
