/*
 * Draws a sample membership card with the details of the business and made-up member data. The
 * colours are props, so the card can follow a form that is still being edited, while the logo,
 * name, address and phone come from the stored settings.
 */
import { Avatar, Box, Divider, Group, Image, Paper, Stack, Text } from "@mantine/core";
import { stateName } from "#shared/gst/states.ts";
import { cardNameSize } from "#shared/memberships/card.ts";
import { edition } from "#ui/core/branding/edition.ts";
import { QrCode } from "#ui/core/kit/images/QrCode.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { translate } from "#ui/i18n/index.ts";

export function MembershipCardPreview({
  color1,
  color2,
  textColor,
}: Record<"color1" | "color2" | "textColor", string>) {
  const { logo, business_name, business_address, city, state, pincode, business_phone } = useSettings();
  // Empty parts are dropped before joining, so a missing city leaves no doubled comma between
  // address and state.
  const place = [business_address, city, stateName(state)].filter(Boolean).join(", ");
  // The gradient needs both colours; if only one is set, it fills the card plainly.
  const background = color1 && color2 ? `linear-gradient(107.7deg, ${color1} 8.4%, ${color2} 90.3%)` : color1 || color2;
  // Without a logo of its own, the business gets the edition's, drawn 48 wide instead of 80.
  return (
    <Paper withBorder shadow="sm" radius="lg" p="md" w={315} mih={360} style={{ background, color: textColor }}>
      <Stack align="center" gap="xs">
        <Box w={48} h={8} bdrs="xl" bg="gray.4" />
        <Group wrap="nowrap" w="100%" gap="sm">
          <Image src={logo || edition.logo} alt="" w={logo ? 80 : 48} />
          <div>
            <Text fw={600} fz={cardNameSize(business_name ?? "")}>
              {business_name}
            </Text>
            <Text size="xs">{[place, pincode].filter(Boolean).join(" - ")}</Text>
            {business_phone && <Text size="xs">{`${translate("Contact:")} ${business_phone}`}</Text>}
          </div>
        </Group>
        <Divider w="100%" />
        <Avatar size={120} />
        <Text fw={600}>UserName</Text>
        <Text>MEM/001</Text>
        <QrCode text="Sample QR Code" size={70} level="H" />
        <Text size="xs">{translate("Scan the QR code for membership details.")}</Text>
      </Stack>
    </Paper>
  );
}
