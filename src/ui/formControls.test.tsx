/*
 * Checks that forms and their controls agree on the fields, by drawing the controls to static
 * markup and noting which fields they ask for. fieldsShown wraps WatchedForm in the providers the
 * controls need and returns the names it gathered, and fieldsOf gives the names expected from the
 * initial values. The two mocks at the top replace a browser-bound hook and the owner check for
 * all drawings.
 */
import { MantineProvider } from "@mantine/core";
import { type UseFormReturnType, useForm } from "@mantine/form";
import type { ReactNode } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { Provider } from "react-redux";
import { expect, test, vi } from "vitest";
import {
  ProductCodeStockFields,
  ProductPriceTaxFields,
  ProductTypeFields,
} from "./catalogue/products/form/productFields.tsx";
import { toFormValues } from "./catalogue/products/form/productForm.ts";
import { createRootReducer, createStore } from "./core/store/store.ts";
import { features } from "./features.ts";
import { MemberFormFields } from "./memberships/members/form/MemberFormFields.tsx";
import { memberFormOf } from "./memberships/members/form/memberForm.ts";
import { GeneralFields } from "./parties/editor/GeneralFields.tsx";
import { partyFormOf } from "./parties/editor/partyForm.ts";

// The hook reads the browser's own state, which cannot be drawn to text.
vi.mock("./core/server/online.ts", async (original) => ({
  ...(await original<object>()),
  useOnlineStatus: () => true,
}));
// Only an owner sees all fields of a member.
vi.mock("./core/session/selectors.ts", async (original) => ({
  ...(await original<object>()),
  selectIsOwner: () => true,
}));

/**
 * Built from the slices of all features, so that controls which select from the store find their
 * state. The drawings share it.
 */
const store = createStore(createRootReducer(features.flatMap(({ slices = [] }) => slices)));

interface Drawing<Values> {
  initialValues: Values;
  draw(form: UseFormReturnType<Values>): ReactNode;
}

/** Draws controls for a form, and notes in `shown` each field that they ask it for. */
function WatchedForm<Values extends object>({ initialValues, draw, shown }: Drawing<Values> & { shown: Set<string> }) {
  const form = useForm<Values>({ initialValues });
  // Notes the name and then passes the call on unchanged, so the controls get the real props.
  const getInputProps: typeof form.getInputProps = (name, options) => {
    shown.add(name);
    return form.getInputProps(name, options);
  };
  // Catches controls that read a value directly and do not go through getInputProps, since they
  // count as showing that field too.
  const get = (values: Values, name: string) => {
    shown.add(name);
    return Reflect.get(values, name);
  };
  // The replacements come after the spread, or the form's own members would win and nothing would
  // be noted.
  return draw({ ...form, getInputProps, values: new Proxy(form.values, { get }) });
}

function fieldsShown<Values extends object>(initialValues: Values, draw: Drawing<Values>["draw"]): string[] {
  // A set, because one control may ask for the same field several times.
  const shown = new Set<string>();
  // Static drawing runs no effects, so only fields asked for during the render itself are noted.
  renderToStaticMarkup(
    <Provider store={store}>
      <MantineProvider>
        <WatchedForm initialValues={initialValues} draw={draw} shown={shown} />
      </MantineProvider>
    </Provider>,
  );
  return [...shown].sort();
}

/** `elsewhere` names the fields that have a tab of their own. */
const fieldsOf = (values: object, ...elsewhere: string[]) =>
  Object.keys(values)
    .filter((name) => !elsewhere.includes(name))
    .sort();

test("each field of a party's, a member's and a product's form has a control, and each control a field", () => {
  const party = partyFormOf();
  // Both sides are sorted lists compared whole: a field without a control is missing on the left,
  // and a control for an unknown field is extra there.
  expect(fieldsShown(party, (form) => <GeneralFields form={form} />)).toEqual(
    fieldsOf(party, "custom_attributes", "party_address"),
  );

  const member = memberFormOf({});
  // No field is exempt here, which works only because the mocked selector makes the user an owner.
  expect(fieldsShown(member, (form) => <MemberFormFields form={form} />)).toEqual(fieldsOf(member));

  const product = toFormValues({});
  // The three parts are drawn with one form, so their fields add up to a single list; no part has
  // to cover the product alone.
  const productFields = fieldsShown(product, (form) => (
    <>
      <ProductTypeFields form={form} isNew />
      <ProductCodeStockFields form={form} storedStock={0} />
      <ProductPriceTaxFields form={form} />
    </>
  ));
  // These three are left out because the drawn parts hold no control for them.
  expect(productFields).toEqual(fieldsOf(product, "custom_attributes", "description", "image"));
});
