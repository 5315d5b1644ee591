/*
 * Lists the user's businesses as radio cards and enters the one picked. The picker holds just an
 * index; cards, arrow keys, Enter and the button work through choose and proceed, so mouse and
 * keyboard share one state. proceed hands the chosen entry to enterBusiness and moves on to the
 * edition's home path when that resolves truthy. Meanwhile busy makes the list and the back link
 * inert and puts a loader in place of the button. An empty list leads to the form for a new
 * business.
 */
import { Anchor, Box, Center, Group, Loader, Radio, Stack, Text } from "@mantine/core";
import { clamp, useHotkeys } from "@mantine/hooks";
import { useState } from "react";
import { Link, Navigate, useNavigate } from "react-router";
import { edition } from "#ui/core/branding/edition.ts";
import { keepInView } from "#ui/core/kit/keepInView.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import type { TenantEntry } from "#ui/core/session/authSlice.ts";
import { selectBusinesses } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { AuthLayout, PrimaryButton, PrivacyNote } from "../layout/AuthLayout.tsx";
import classes from "../layout/ChoiceCard.module.css";
import { avatarBackground, initialsOf } from "../layout/editionLook.ts";
import { paths } from "../paths.ts";
import { enterBusiness } from "../session/enterBusiness.ts";

interface CardProps {
  business: TenantEntry;
  index: number;
  isChosen: boolean;
  onChoose(): void;
}

/**
 * The box is a label, so a click anywhere on the card reaches the radio inside it. The ref goes to
 * the chosen card alone, so as the choice moves, React hands the newly chosen element to
 * keepInView.
 */
function BusinessCard({ business: { business_name, business_address }, index, isChosen, onChoose }: CardProps) {
  return (
    <Box
      component="label"
      className={classes.card}
      data-chosen={isChosen || undefined}
      ref={isChosen ? keepInView : undefined}
    >
      <Center
        w={46}
        h={46}
        bdrs={10}
        c="white"
        fz="lg"
        fw={700}
        style={{ background: avatarBackground(index) }}
        aria-hidden
      >
        {initialsOf(business_name)}
      </Center>
      <Box flex={1} miw={0}>
        <Text size="md" fw={700} truncate>
          {business_name}
        </Text>
        {business_address && (
          <Text size="xs" c="dimmed" truncate>
            {business_address}
          </Text>
        )}
      </Box>
      <Radio name="business" variant="outline" color="var(--primary)" checked={isChosen} onChange={onChoose} />
    </Box>
  );
}

export default function BusinessPicker() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const businesses = useAppSelector(selectBusinesses);
  const [highlighted, setHighlighted] = useState(0);
  const { busy, run } = useBusy();
  // Undefined when the list is empty; proceed and the redirect below both depend on that.
  const chosen = businesses[highlighted];

  // Does nothing while busy, because inert does not stop the hotkeys. The clamp keeps the index on
  // the list: with three businesses, ArrowDown on index 2 asks for 3 and stays at 2.
  const choose = (index: number) => busy || setHighlighted(clamp(index, 0, businesses.length - 1));
  // A step runs if the one before was truthy, so a falsy result from enterBusiness leaves the user
  // on this screen.
  const proceed = () =>
    run(async () => chosen && (await dispatch(enterBusiness(chosen))) && navigate(edition.homePath));
  // The tag list replaces Mantine's default, which skips INPUT, so the keys also work while a
  // radio has the focus.
  useHotkeys(
    [
      ["ArrowDown", () => choose(highlighted + 1)],
      ["ArrowUp", () => choose(highlighted - 1)],
      ["Enter", proceed],
    ],
    // A link that has the focus keeps its own Enter.
    ["A"],
  );

  // Stands after the hooks, which React needs called in the same order on each render.
  if (!chosen) return <Navigate to={paths.createBusiness} replace />;
  return (
    <AuthLayout
      width={440}
      title="Welcome back!"
      subtitle="Select a business to continue"
      above={
        <Anchor component={Link} to={paths.signIn} c="dimmed" fw={600} mr="auto" inert={busy}>
          ← {translate("Back")}
        </Anchor>
      }
    >
      <Stack gap="sm" inert={busy}>
        <Group justify="space-between">
          <Text fz={11} fw={700} lts={1.2} tt="uppercase" c="dimmed">
            {translate("Your Businesses")}
          </Text>
          <Anchor component={Link} to={paths.createBusiness} state={{ value: true }} fw={600}>
            + {translate("Create New")}
          </Anchor>
        </Group>
        <Stack
          gap="sm"
          mah={340}
          style={{ overflowY: "auto" }}
          role="radiogroup"
          aria-label={translate("Your Businesses")}
        >
          {businesses.map((business, index) => (
            <BusinessCard
              key={business.business_id}
              business={business}
              index={index}
              isChosen={business === chosen}
              onChoose={() => choose(index)}
            />
          ))}
        </Stack>
      </Stack>
      {busy ? (
        <Loader type="dots" color="var(--primary)" h={42} mx="auto" />
      ) : (
        <PrimaryButton onClick={proceed}>{translate("Continue")} →</PrimaryButton>
      )}
      <PrivacyNote>{translate("We prioritize your privacy while safeguarding your personal information.")}</PrivacyNote>
    </AuthLayout>
  );
}
