import { inspect } from "node:util";
import { expect, test } from "vitest";
import { type Answer, startNetwork } from "#testing/network.ts";
import { createServerClient } from "./serverClient.ts";

async function failureOf(answer: Answer | null) {
  const network = await startNetwork("http://127.0.0.1:1/api/");
  network.interfere = () => answer;
  const request = { url: "/parties", params: { page: 2 }, headers: { Authorization: "Bearer secret-token" } };
  // A rejection becomes a plain value here, so a request that wrongly succeeds fails the match on
  // `requestUrl` below.
  const failure = await createServerClient(network.url)
    .axiosRequest(request)
    .catch((error: unknown) => error);
  expect(failure).toMatchObject({ requestUrl: `${network.url}parties?page=2` });
  // Unlimited depth also finds a token nested in a property such as a cause.
  expect(inspect(failure, { depth: null })).not.toContain("secret-token");
  return failure;
}

// In the second row the empty `message` gives way to `error_message`, and the list in `data` is
// taken before `errors` yet yields no details.
test.each([
  [{ message: "M", errors: { name: ["A", null, "B"], phone: "C" } }, "M: name: A; name: B; phone: C"],
  [{ message: "", error_message: "E", data: ["a list"], errors: { name: "A" } }, "E"],
  ["Bad gateway", "Request failed"],
])("the refusal %j reads %s", async (body, message) => {
  expect(await failureOf({ status: 422, body })).toMatchObject({ message, status: 422, responseData: body });
});

test.each([
  [200, true],
  [404, true],
  [500, true],
  [502, false],
  [504, false],
])("a server whose bare address answers %i counts as reachable: %s", async (status, isReachable) => {
  const network = await startNetwork("http://127.0.0.1:1/api/");
  network.interfere = () => ({ status, body: {} });
  expect(await createServerClient(network.url).isConnected()).toBe(isReachable);
});

test("a request without an answer fails without a status", async () => {
  expect(await failureOf(null)).toMatchObject({ status: undefined });
});
