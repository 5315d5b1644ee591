/** The formats that are kept for a business, by extension. None can carry a script into a browser, so SVG is not one. */
export const mediaTypes = {
  jpg: "image/jpeg",
  png: "image/png",
  gif: "image/gif",
  webp: "image/webp",
  pdf: "application/pdf",
  doc: "application/msword",
  docx: "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
} as const;

export type FileFormat = keyof typeof mediaTypes;

const latin1 = (bytes: Uint8Array) => Array.from(bytes, (byte) => String.fromCharCode(byte)).join("");

function contains(bytes: Uint8Array, text: string): boolean {
  const first = text.charCodeAt(0);
  for (let at = bytes.indexOf(first); at >= 0; at = bytes.indexOf(first, at + 1)) {
    if (latin1(bytes.subarray(at, at + text.length)) === text) return true;
  }
  return false;
}

/** The format that a file's content shows, whatever its name says. */
function formatOf(bytes: Uint8Array): FileFormat | undefined {
  const head = latin1(bytes.subarray(0, 1024));
  if (head.startsWith("\xff\xd8\xff")) return "jpg";
  if (head.startsWith("\x89PNG\r\n\x1a\n")) return "png";
  if (/^GIF8[79]a/.test(head)) return "gif";
  if (/^RIFF.{4}WEBP/s.test(head)) return "webp";
  // Spreadsheets and installers come in the same two containers, so the text's own entry must be there.
  if (head.startsWith("\xd0\xcf\x11\xe0")) return contains(bytes, [..."WordDocument"].join("\0")) ? "doc" : undefined;
  if (head.startsWith("PK\x03\x04")) return contains(bytes, "word/document") ? "docx" : undefined;
  return head.includes("%PDF-") ? "pdf" : undefined;
}

interface FileRule {
  formats: readonly FileFormat[];
  /** For a file of any other format. */
  message: string;
  limit?: { bytes: number; message: string };
}

const fiveMegabytes = { bytes: 5 * 1024 * 1024, message: "File size must be less than 5MB." };
const tenMegabytes = { bytes: 10 * 1024 * 1024, message: "File size must be less than 10MB." };

const fileRules = {
  statement: { formats: ["pdf"], message: "The file is not a PDF." },
  photo: {
    formats: ["jpg", "png", "gif", "webp"],
    message: "Only image files (JPG, PNG, etc.) are allowed.",
    limit: fiveMegabytes,
  },
  trainingPlan: {
    formats: ["pdf", "jpg", "png", "doc", "docx"],
    message: "Only PDF, JPG, PNG, DOC and DOCX files are allowed.",
    limit: tenMegabytes,
  },
  memberCard: { formats: ["png"], message: "The file is not a PNG picture.", limit: tenMegabytes },
} satisfies Record<string, FileRule>;

export type FilePurpose = keyof typeof fileRules;

/** The format of a file that may serve the purpose, or the reason why it may not. */
export function judgeFile(bytes: Uint8Array, purpose: FilePurpose): { format: FileFormat } | { fault: string } {
  const { formats, message, limit }: FileRule = fileRules[purpose];
  const format = formatOf(bytes);
  if (!format || !formats.includes(format)) return { fault: message };
  return limit && bytes.length > limit.bytes ? { fault: limit.message } : { format };
}
