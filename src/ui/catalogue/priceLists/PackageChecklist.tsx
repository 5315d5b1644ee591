/*
 * Shows the membership packages as checkboxes, each with its plans indented beneath it. The
 * packages come from the shared query, while the ticks come from the parent's list of choices. A
 * click builds a new list with one of the toggle helpers and passes it up, so nothing is stored
 * here.
 */
import { Checkbox, Input, Paper, Stack } from "@mantine/core";
import type { ReactNode } from "react";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { type MembershipPackage, membershipPackages } from "../membershipPackages.ts";
import { type PackageChoice, togglePackage, togglePlan } from "./packages.ts";

interface PackageChecklistProps {
  /** In the order of choosing. */
  value: PackageChoice[];
  onChange(choices: PackageChoice[]): void;
}

function PackageBoxes({ entry, value, onChange }: { entry: MembershipPackage } & PackageChecklistProps) {
  const { id, name } = entry;
  // Other kinds of item get no box. A package that sells only those is still offered, with its own
  // box alone.
  const plans = entry.child_products.filter((item) => item.sub_type === "plan");
  // Stays undefined while the package is not chosen, which leaves its box and those of its plans
  // unticked.
  const choice = value.find(({ package_id }) => package_id === id);
  return (
    <Stack role="group" aria-label={name} gap="xs" p="sm">
      <Checkbox
        fw={600}
        label={name}
        checked={choice !== undefined}
        onChange={() => onChange(togglePackage(value, id))}
      />
      {plans.map((plan) => (
        <Checkbox
          key={plan.id}
          ml="xl"
          label={plan.name}
          checked={choice?.plan_id.includes(plan.id) ?? false}
          onChange={() => onChange(togglePlan(value, id, plan.id))}
        />
      ))}
    </Stack>
  );
}

export function PackageChecklist({ error, ...props }: PackageChecklistProps & { error?: ReactNode }) {
  const query = useQuery(membershipPackages);
  // Undefined until the packages have arrived, so the empty message appears only for a list that
  // is known to be empty.
  const offered = query.data?.filter((entry) => entry.child_products.length > 0);
  return (
    <Paper withBorder flex="1 1 0" mih={200} style={{ overflowY: "auto" }} role="group" aria-invalid={Boolean(error)}>
      {error && <Input.Error p="sm">{error}</Input.Error>}
      {offered?.length === 0 && <EmptyState message="No packages available" />}
      <Loaded query={{ ...query, data: offered }}>
        {(packages) => packages.map((entry) => <PackageBoxes key={entry.id} entry={entry} {...props} />)}
      </Loaded>
    </Paper>
  );
}
