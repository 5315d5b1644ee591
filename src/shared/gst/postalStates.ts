import { stateList } from "./states.ts";

const plain = (name: string) => name.toUpperCase().replaceAll("&", "AND");

/** Where the postal directory spells a state otherwise, or names a territory that has been merged since. */
const postalNames = new Map([
  ["PONDICHERRY", "Puducherry"],
  ["CHATTISGARH", "Chhattisgarh"],
  ["DAMAN & DIU", "Dadra & Nagar Haveli and Daman & Diu"],
  ["DADRA & NAGAR HAVELI", "Dadra & Nagar Haveli and Daman & Diu"],
]);

interface PostalPlace {
  pincode: number;
  Districtname: string;
  statename: string;
}

// The directory is older than Telangana and Ladakh, and a wrong state would put the wrong tax on a bill.
function presentName({ pincode, Districtname, statename }: PostalPlace): string {
  if (statename === "ANDHRA PRADESH" && pincode < 510000 && Districtname !== "East Godavari") return "Telangana";
  if (statename === "JAMMU & KASHMIR" && ["Leh", "Kargil"].includes(Districtname)) return "Ladakh";
  return postalNames.get(statename) ?? statename;
}

/** The GST state code of a post office. */
export function stateOfPostOffice(office: PostalPlace): number | null {
  const name = plain(presentName(office));
  return stateList.find(({ label }) => plain(label) === name)?.value ?? null;
}
