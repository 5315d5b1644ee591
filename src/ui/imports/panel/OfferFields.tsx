/*
 * Lets the user pick a membership package and one of its plans. The parent keeps just the chosen
 * ids; offerOf turns them into an actual package and plan, and the fields display that outcome,
 * defaults included.
 */
import { Group, Select } from "@mantine/core";
import type { MembershipPackage } from "#ui/catalogue/index.ts";
import type { Query } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import type { Offer } from "./actions.ts";

export interface OfferChoice {
  packageId?: number | null;
  planId?: number | null;
}

/**
 * Other child products are left out, and a missing package gives an empty list.
 */
const plansOf = (owner?: MembershipPackage) => owner?.child_products.filter((item) => item.sub_type === "plan") ?? [];

/** Until the user chooses, the first package that has a plan, and its first plan. */
export function offerOf(packages: MembershipPackage[] = [], { packageId, planId }: OfferChoice): Offer {
  // With package 1 lacking plans and package 2 having one, an empty choice gives package 2. If
  // none has a plan the first package is taken, and an empty list gives undefined.
  const owner =
    packages.find(({ id }) => id === packageId) ?? packages.find((each) => plansOf(each).length > 0) ?? packages[0];
  const plans = plansOf(owner);
  // A plan id that is not in this package finds nothing, so the package's first plan is used.
  return { package: owner, plan: plans.find(({ id }) => id === planId) ?? plans[0] };
}

const optionsOf = (products: { id: number; name: string }[] = []) =>
  products.map(({ id, name }) => ({ value: id, label: name }));

interface OfferFieldsProps {
  packages: Query<MembershipPackage[]>;
  offer: Offer;
  onChange(choice: OfferChoice): void;
}

export function OfferFields({ packages, offer, onChange }: OfferFieldsProps) {
  // Choosing a plan sends this id along, which fixes a package that was so far a default. Choosing
  // a package sends no plan, so its first plan applies.
  const packageId = offer.package?.id ?? null;
  return (
    <Group gap="sm" align="flex-start">
      <Select
        label={translate("Package")}
        withAsterisk
        w={240}
        data={optionsOf(packages.data)}
        value={packageId}
        error={packages.error && translate(packages.error)}
        onChange={(chosen) => onChange({ packageId: chosen })}
      />
      <Select
        label={translate("Plan")}
        withAsterisk
        w={240}
        data={optionsOf(plansOf(offer.package))}
        value={offer.plan?.id ?? null}
        onChange={(planId) => onChange({ packageId, planId })}
      />
    </Group>
  );
}
