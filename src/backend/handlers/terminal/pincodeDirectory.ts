import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { join } from "node:path";

/** One post office. A field that is not known reads "NA". */
export interface PostOffice {
  officename: string;
  pincode: number;
  officeType: string;
  Deliverystatus: string;
  divisionname: string;
  regionname: string;
  circlename: string;
  Taluk: string;
  Districtname: string;
  /** In capitals. */
  statename: string;
  Telephone: string;
  relatedSuboffice: string;
  relatedHeadoffice: string;
}

/** Made by the build, with one office per code. */
export const PINCODE_FILE = "indiaPincode.json";

/** `dist/assets-data`, as seen from a bundle in `dist` and from this source file. */
const FOLDERS = ["../assets-data", "../../../../dist/assets-data"];

async function load(): Promise<Map<number, PostOffice>> {
  const file = FOLDERS.map((folder) => join(import.meta.dirname, folder, PINCODE_FILE)).find(existsSync);
  if (!file) throw new Error(`${PINCODE_FILE} is missing`);
  const offices: PostOffice[] = JSON.parse(await readFile(file, "utf8"));
  return new Map(offices.map((office) => [office.pincode, office]));
}

// The same for every back end of the process.
let directory: ReturnType<typeof load> | undefined;

export async function findPostOffice(pincode: number): Promise<PostOffice | null> {
  directory ??= load().catch((error: unknown) => {
    directory = undefined;
    throw error;
  });
  return (await directory).get(pincode) ?? null;
}
