/*
 * Checks which address is picked for member 2, numbered MBR/2, from plain, mapped, listed and JSON
 * sources, and that another member's address is never taken.
 */
import { expect, test } from "vitest";
import { pickMemberCardUrl } from "./cardAddress.ts";

const [own, other] = ["https://cards.test/own.png", "https://cards.test/other.png"];

test.each([
  [own, own],
  [{ 1: other, 2: own }, own],
  [JSON.stringify([{ 1: other }, { "MBR/2": own }]), own],
  [[own], own],
  [{ 1: other }, undefined],
  [[{ 2: " " }], undefined],
  ["[]", undefined],
  [null, undefined],
])("the card of member 2 in %j", (source, address) => {
  expect(pickMemberCardUrl(source, [2, "MBR/2"])).toBe(address);
});
