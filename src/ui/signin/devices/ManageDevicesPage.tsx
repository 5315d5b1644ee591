/*
 * Shows the business's terminals in a filtered table and logs out the ticked ones. deviceTerminal
 * supplies the rows, less the server's own, and deviceColumns builds the columns around the ticked
 * ids, which the page holds as state. Logging out goes through a confirmation, one request for the
 * whole choice, a notice and then a refresh that drops the ticks and fetches again. The refresh
 * button and the offline overlay's reconnect use the same refresh.
 */
import { Badge, Button, Checkbox, Group } from "@mantine/core";
import { useMemo, useState } from "react";
import { SERVER_TERMINAL } from "#shared/sync/terminals.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { type Column, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { deviceTerminal, logoutOtherDevices, type Terminal } from "./terminals.ts";

const deviceTypeLabels: Record<string, string> = { desktop: "Desktop", mobile: "Mobile", web: "Web" };
/**
 * A type without a label here shows as the server sent it.
 */
const deviceTypeLabel = ({ device_type }: Terminal) => deviceTypeLabels[device_type] ?? device_type;
const isOpen = (terminal: Terminal) => isFlagOn(terminal.is_open);
const textFilter = (placeholder: string) => ({ filter: { kind: "text", placeholder } }) as const;

function deviceColumns(
  ownDeviceId: string | null,
  chosenIds: number[],
  choose: (ids: number[]) => void,
): Column<Terminal>[] {
  return [
    {
      header: "",
      width: 40,
      // The row of this device cannot be ticked, so the page does not log itself out. Ticking and
      // unticking both hand choose a new array, which React needs in order to see a change.
      cell: ({ id, device_id, device_name }) => (
        <Checkbox
          size="xs"
          aria-label={device_name || device_id}
          disabled={device_id === ownDeviceId}
          checked={chosenIds.includes(id)}
          onChange={({ target }) =>
            choose(target.checked ? [...chosenIds, id] : chosenIds.filter((other) => other !== id))
          }
        />
      ),
    },
    textColumn("deviceName", (terminal) => terminal.device_name, textFilter("Enter a Device Name")),
    textColumn("deviceCode", (terminal) => terminal.terminal_code, textFilter("Enter a Device Code")),
    textColumn("isOnline", (terminal) => (isOpen(terminal) ? "Yes" : "No"), {
      // The badge is for display; the plain Yes or No above is the column's value, which the
      // select options and the page's starting filter must match.
      cell: (terminal) =>
        isOpen(terminal) ? (
          <Badge color="green">{translate("Yes")}</Badge>
        ) : (
          <Badge color="red">{translate("No")}</Badge>
        ),
      filter: { kind: "select", options: ["Yes", "No"].map((value) => ({ value, label: value })) },
    }),
    textColumn("currentUser", (terminal) => terminal.user?.name, textFilter("Enter a Current User")),
    textColumn("deviceType", deviceTypeLabel, {
      ...textFilter("Enter Device Type"),
      cell: (terminal) => (
        <Group gap="xs">
          {translate(deviceTypeLabel(terminal))}
          {terminal.device_id === ownDeviceId && (
            <Badge variant="outline" size="sm">
              {translate("thisDevice")}
            </Badge>
          )}
        </Group>
      ),
    }),
  ];
}

export default function ManageDevicesPage() {
  const dispatch = useAppDispatch();
  const ownDeviceId = useAppSelector((state) => state.auth.deviceId);
  const query = useQuery(deviceTerminal);
  const [chosenIds, setChosenIds] = useState<number[]>([]);

  // The terminal number may come as text, hence the conversion before the strict comparison. Until
  // the data arrives, devices is undefined.
  const devices = useMemo(
    () => query.data?.filter(({ terminal_number }) => Number(terminal_number) !== SERVER_TERMINAL),
    [query.data],
  );
  // The columns close over chosenIds. Without it among the dependencies the boxes would show old
  // ticks, and a new tick would be added to an outdated list.
  const columns = useMemo(() => deviceColumns(ownDeviceId, chosenIds, setChosenIds), [ownDeviceId, chosenIds]);
  // The table starts out filtered to the terminals that are online.
  const table = useTable(devices, columns, undefined, { isOnline: ["Yes"] });
  // Built from the table's rows, so a ticked id without a row there is neither counted nor sent:
  // with ids 4 and 9 ticked and rows 4 and 7, just 4 is logged out.
  const chosen = table.rows.filter(({ id }) => chosenIds.includes(id));

  function refresh() {
    setChosenIds([]);
    return query.refresh();
  }

  async function logOutChosen() {
    const message = "Are you sure you want to log out the selected devices?";
    if (!(await confirm({ title: "Logout", message, confirmLabel: "Logout", cancelLabel: "No, Cancel", danger: true })))
      return;
    const outcome = await dispatch(logoutOtherDevices(chosen));
    // Returns before the refresh, so after a failure the ticks remain for another try.
    if (logoutOtherDevices.rejected.match(outcome)) return notify.error(outcome.error.message || "Logout failed");
    notify.success("Selected Device Logged Out Successfully");
    await refresh();
  }

  return (
    <Page title="Manage Devices" beside={<RefreshButton onClick={refresh} />}>
      <OfflineOverlay onReconnect={refresh}>
        <Group gap="sm" justify="flex-end">
          {chosen.length > 0 && (
            <Button color="red" onClick={logOutChosen}>
              {translate("Logout")} ({chosen.length})
            </Button>
          )}
          <ResetButton onClick={table.resetFilters} />
        </Group>
        <DataTable table={table} label="Manage Devices" query={query} />
      </OfflineOverlay>
    </Page>
  );
}
