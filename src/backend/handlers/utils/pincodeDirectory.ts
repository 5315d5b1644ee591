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

const FILE_NAME = "indiaPincode.json";

/** Where the build writes the directory, one office per code. A package carries a copy in `assets-data` beside its bundle. */
export const PINCODE_FILE = join(import.meta.dirname, "../../../assets", FILE_NAME);

async function load(): Promise<Map<number, PostOffice>> {
  const packaged = join(import.meta.dirname, "assets-data", FILE_NAME);
  const offices: PostOffice[] = JSON.parse(await readFile(existsSync(packaged) ? packaged : PINCODE_FILE, "utf8"));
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
