/*
 * Tests the image and PIN code lookups. Images come from a small local HTTP server whose path
 * decides how it answers, so each limit can be met exactly and then passed by one. The PIN code
 * tests go through the back end's API and read the directory that the build makes.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { createEmptyBackend, dataOf } from "#testing/backend.ts";
import { buildStale } from "../../../../scripts/build/buildStale.ts";
import { fetchRemoteImage } from "./remoteImage.ts";

/**
 * The same 10 MiB as the download's own limit.
 */
const LIMIT = 10_485_760;

// The PIN code lookup reads a built file and fails if it is missing.
beforeAll(() => buildStale(["assets-data"]));

/** Answers `/hops/N` after N redirects, `/bytes/N` with N bytes, `/status/N` with that status, and anything else never. */
async function imageServer() {
  const server = createServer((request, response) => {
    // "/hops/3" splits into "", "hops" and "3", so the empty first part is skipped.
    const [, kind, text] = request.url?.split("/") ?? [];
    const count = Number(text);
    // The location is relative: from `/hops/3`, "2" leads to `/hops/2`, and `/hops/0` gives the
    // image.
    if (kind === "hops" && count > 0) response.writeHead(302, { location: String(count - 1) }).end("moved");
    else if (kind === "hops") response.writeHead(200, { "content-type": "image/gif" }).end("GIF");
    else if (kind === "bytes") response.end(Buffer.alloc(count));
    else if (kind === "status") response.writeHead(count).end("no image");
  }).listen(0, "127.0.0.1");
  await once(server, "listening");
  // A request left unanswered would hold the server open, so its connections are closed as well.
  onTestFinished(() => server.close().closeAllConnections());
  return (path: string) =>
    fetchRemoteImage({ url: `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}` });
}

test("an image is inlined within the limits and null beyond them", async () => {
  const fetchImage = await imageServer();
  expect(await fetchImage("/hops/3")).toBe("data:image/gif;base64,R0lG");
  // The server names no content type here, so `image/png` is assumed. The prefix is 22 characters
  // long, and the zero bytes begin with "A" in base64.
  expect((await fetchImage(`/bytes/${LIMIT}`))?.slice(0, 23)).toBe("data:image/png;base64,A");
  // One redirect too many, one byte too many, an error status, and a redirect that names no
  // location.
  for (const path of ["/hops/4", `/bytes/${LIMIT + 1}`, "/status/404", "/status/302"]) {
    // Comparing with null first keeps a failure from printing megabytes of base64.
    expect((await fetchImage(path)) === null, path).toBe(true);
  }
});

test("a server that never answers is given up", async () => {
  const fetchImage = await imageServer();
  // Made before the spy is in place, so this is a real signal of 20 ms. The download receives it
  // instead of its own of 15 seconds.
  const soon = AbortSignal.timeout(20);
  vi.spyOn(AbortSignal, "timeout").mockReturnValueOnce(soon);
  expect(await fetchImage("/silent")).toBeNull();
});

test.each([
  ["data:image/png;base64,AA", "data:image/png;base64,AA"],
  ["ftp://example.test/logo.png", null],
  ["no address", null],
  [undefined, null],
])("the address %s needs no request", async (url, answer) => {
  // No server runs here: a `data:` address comes back unchanged, and the others end as null before
  // a request.
  expect(await fetchRemoteImage({ url })).toBe(answer);
});

test("a PIN code gives its first post office", async () => {
  const { api } = createEmptyBackend();
  const office = dataOf(await api.lookupPincode(" 504293 "));

  expect(office).toMatchObject({ officename: "Ada B.O", officeType: "B.O", Districtname: "Adilabad", Telephone: "NA" });
  expect(dataOf(await api.lookupPincode(504293))).toEqual(office);
  // Well formed but not in the directory: the lookup succeeds with null, unlike the malformed
  // codes below.
  expect(dataOf(await api.lookupPincode("000000"))).toBeNull();
  for (const malformed of ["50429", "5042931", undefined]) {
    expect(await api.lookupPincode(malformed)).toEqual({ success: false, message: "Invalid pincode", data: null });
  }
});

test.each([
  [500001, "TELANGANA"],
  [520001, "ANDHRA PRADESH"],
  [194101, "LADAKH"],
  [492001, "CHHATTISGARH"],
])("PIN code %i lies in today's %s", async (pincode, state) => {
  expect(dataOf(await createEmptyBackend().api.lookupPincode(pincode))?.statename).toBe(state);
});
