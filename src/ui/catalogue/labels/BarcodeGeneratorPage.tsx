/*
 * Lets the user choose products, set up a label and send the labels to a printer, a PDF or an
 * OpenLabel export. The page loads the products and passes on those with a code; the generator
 * below holds the settings and joins them into one `LabelRun`. That run feeds both the preview and
 * the outputs, so what is shown and what is printed come from the same data. Jobs go through
 * `useJob`, which names the running one for the button texts and spinners.
 */
import {
  Anchor,
  Button,
  Flex,
  Group,
  Loader,
  NativeSelect,
  Paper,
  SegmentedControl,
  Stack,
  Switch,
  Text,
  ThemeIcon,
  Title,
  Tooltip,
} from "@mantine/core";
import { useLocalStorage } from "@mantine/hooks";
import { useMemo, useState } from "react";
import { useNavigate } from "react-router";
import type { BarcodeFormat } from "#shared/labels/labelSettings.ts";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { Loaded } from "#ui/core/kit/states.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useBusinessName } from "#ui/core/settings/selectors.ts";
import { translate } from "#ui/i18n/index.ts";
import { useProducts } from "../products/store.ts";
import type { LabelOutput, LabelProduct, LabelRun } from "./labelRun.ts";
import {
  exportOpenLabelCsv,
  generateLabelPdf,
  printLabelsDirect,
  printLabelsWithSystemDialog,
} from "./outputs/outputs.tsx";
import { ProductPicker } from "./picker/ProductPicker.tsx";
import { PreviewPanel } from "./preview/PreviewPanel.tsx";
import { CopiesField, copiesOf } from "./setup/CopiesField.tsx";
import { defaultSizeChoice, effectiveSize } from "./setup/labelSize.ts";
import { PrinterSelect } from "./setup/PrinterSelect.tsx";
import { SizeFields } from "./setup/SizeFields.tsx";
import { usePrinters } from "./setup/usePrinters.ts";
import { useRetailPrice } from "./useRetailPrice.ts";

const formats = [
  { value: "CODE128", label: "Code 128 (recommended)" },
  { value: "EAN13", label: "EAN-13" },
];

/**
 * `title` is translated here, so callers pass the plain English text.
 */
function Step({ number, title }: { number: number; title: string }) {
  return (
    <Group gap="xs" mt={4}>
      <ThemeIcon variant="light" size={20} radius="xl" fz="xs" fw={600}>
        {number}
      </ThemeIcon>
      <Title order={3} fz="sm">
        {translate(title)}
      </Title>
    </Group>
  );
}

/** The chosen products, and the fields that choose them. */
function useChosenProducts(products: readonly LabelProduct[]) {
  // An empty mode means that nothing has been picked yet; it matches the hidden placeholder
  // option, which can't be chosen again.
  const [mode, setMode] = useState("");
  // Only ids are kept, so the chosen products take up new names and prices when the list is read
  // again.
  const [ids, setIds] = useState<number[]>([]);
  const [isPicking, setPicking] = useState(false);
  const byId = useMemo(() => new Map(products.map((product) => [product.id, product])), [products]);
  // Follows the order of `ids`, not of the product list. An id whose product is gone from the list
  // is dropped instead of leaving a hole.
  const picked = useMemo(() => ids.flatMap((id) => byId.get(id) ?? []), [ids, byId]);

  // Each change of mode clears the picks, so going from "multi" to "all" and back starts with
  // none. Entering "multi" opens the picker at once; afterwards the button beside the field opens
  // it again.
  function chooseMode(next: string) {
    setMode(next);
    setIds([]);
    setPicking(next === "multi");
  }

  const fields = (
    <Group gap="xs" wrap="nowrap" align="flex-end">
      <NativeSelect
        flex={1}
        label={translate("Select Products")}
        value={mode}
        onChange={({ target }) => chooseMode(target.value)}
      >
        <option value="" hidden disabled>
          {translate("Please select product")}
        </option>
        <option value="multi">{translate("Multiple Products")}</option>
        <option value="all">{translate("All Products")}</option>
      </NativeSelect>
      {mode === "multi" && (
        <Button
          variant="light"
          px="sm"
          onClick={() => setPicking(true)}
        >{`${translate("Choose Products")} (${picked.length})`}</Button>
      )}
      {isPicking && (
        <ProductPicker products={products} chosen={picked} onChange={setIds} onClose={() => setPicking(false)} />
      )}
    </Group>
  );
  // With "all" the whole list is passed on as it is, so products added by a later read are
  // included too. In the other modes the picks count, and before a mode is chosen there are none.
  return { chosen: mode === "all" ? products : picked, fields };
}

type Job = "direct" | "system" | "export" | "print" | "csv";

/** One output runs at a time; `job` names it. */
function useJob() {
  const { busy, run } = useBusy();
  // Isn't reset when a job ends. The returned `job` is therefore tied to `busy`, or a finished job
  // would go on showing its "Printing..." text.
  const [latest, setLatest] = useState<Job>();
  const start = (job: Job, work: () => unknown) =>
    run(() => {
      // Comes before the job is named and its work begins, so if it throws, no output is started.
      requireTakenTexts();
      setLatest(job);
      return work();
    });
  return { busy, job: busy ? latest : undefined, start };
}

function BarcodeGenerator({ products }: { products: readonly LabelProduct[] }) {
  const [output, setOutput] = useState<LabelOutput>("direct");
  const [copies, setCopies] = useState(1);
  // The size choice is the one setting kept in local storage; output, copies, format and the name
  // switch start from their defaults on each visit.
  const [sizeChoice, setSizeChoice] = useLocalStorage({ key: "labelSize", defaultValue: defaultSizeChoice });
  const [format, setFormat] = useState<BarcodeFormat>("CODE128");
  const [showsName, setShowsName] = useState(true);
  const { chosen, fields } = useChosenProducts(products);
  // Printers matter for direct printing only, so the hook is told whether that output is selected.
  const printers = usePrinters(output === "direct");
  const ownName = useBusinessName();
  const { busy, job, start } = useJob();

  // A custom size that isn't accepted comes back as a `fault` together with the usual 50 × 25 size
  // and a gap of 2. The preview can thus go on drawing while the size is being typed.
  const { size, fault } = useMemo(() => effectiveSize(sizeChoice), [sizeChoice]);
  const businessName = showsName ? ownName : "";
  // Memoised so that `style` keeps its identity until a setting in it changes. The `run` below is
  // a new object on each render, so code that compares by identity should use its parts.
  const style = useMemo(() => ({ ...size, format, businessName }), [size, format, businessName]);
  const run: LabelRun = { products: chosen, copies: copiesOf(copies), style };

  // Builds the props shared by the buttons that print or make a PDF. They are spread into a
  // button, so a prop written after the spread replaces them: the direct button does this to be
  // disabled also while printers load or none is chosen.
  const printing = (kind: Job, work: () => Promise<void>) => ({
    disabled: busy,
    // A faulty size is turned into a rejected job, so it takes the same path as an output that
    // fails. Without this check, labels would be printed at the fallback size and not at the one
    // typed. The OpenLabel export doesn't use this helper, and its size fields are hidden.
    onClick: () => start(kind, () => (fault ? Promise.reject(new Error(fault)) : work())),
  });
  const spinner = (kind: Job) => job === kind && <Loader size={14} color="gray" />;

  // Keyed by output, so a new `LabelOutput` needs an entry here. Only the entry of the selected
  // output is rendered.
  const actions = {
    direct: (
      <Stack gap={6}>
        <Tooltip position="left" label={translate("This will print the barcode labels directly to your label printer")}>
          <Button
            {...printing("direct", () => printLabelsDirect(run, printers.chosen))}
            disabled={busy || printers.loading || !printers.chosen}
          >
            {job === "direct" ? translate("Printing...") : translate("Print Label")}
          </Button>
        </Tooltip>
        <Anchor component="button" size="sm" {...printing("system", () => printLabelsWithSystemDialog(run))}>
          {job === "system" ? translate("Opening system print dialog...") : translate("Print using system dialog")}
        </Anchor>
      </Stack>
    ),
    a4: (
      <Group gap="xs" grow>
        <Button
          variant="default"
          leftSection={spinner("export")}
          {...printing("export", () => generateLabelPdf(run, { autoPrint: false }))}
        >
          {job === "export" ? translate("Exporting...") : translate("Export PDF")}
        </Button>
        <Button leftSection={spinner("print")} {...printing("print", () => generateLabelPdf(run, { autoPrint: true }))}>
          {job === "print" ? translate("Preparing print...") : translate("Print A4")}
        </Button>
      </Group>
    ),
    openLabel: (
      <Tooltip
        label={translate("This Excel export can be imported into OpenLabel software for barcode label printing")}
      >
        <Button flex="none" onClick={() => start("csv", () => exportOpenLabelCsv(run))}>
          {translate("Export Excel")}
        </Button>
      </Tooltip>
    ),
  };

  // Is `false` for OpenLabel, so the preview gets no switch there. The switch changes only whether
  // the name goes into the style; the setting itself stays untouched.
  const nameSwitch = output !== "openLabel" && (
    <Switch
      label={translate("Show business name")}
      checked={showsName}
      onChange={({ target }) => setShowsName(target.checked)}
    />
  );
  // The printer step appears for direct printing only, so "Copies & Actions" is step 3 there and
  // step 2 otherwise. A change to the steps has to keep these numbers in line.
  return (
    <>
      <Group gap="sm">
        <Text fw={600}>{translate("Output")}</Text>
        <SegmentedControl<LabelOutput>
          aria-label={translate("Output")}
          data={[
            { value: "direct", label: translate("Direct Print") },
            { value: "a4", label: translate("PDF(A4)") },
            { value: "openLabel", label: translate("OpenLabel(Export)") },
          ]}
          value={output}
          onChange={setOutput}
        />
        <Text c="dimmed" ml="auto">{`${chosen.length} ${translate("Products Selected")}`}</Text>
      </Group>
      <Flex gap="sm" flex="1 1 0" mih={0}>
        <PreviewPanel run={run} output={output} control={nameSwitch} />
        <Paper withBorder p="sm" w={340} flex="none" style={{ overflowY: "auto" }}>
          <Stack gap={8}>
            <Title order={2} fz="md">
              {translate("Barcode Setup")}
            </Title>
            <Step number={1} title="Choose Products" />
            {fields}
            {output === "direct" && (
              <>
                <Step number={2} title="Printer Settings" />
                <PrinterSelect list={printers} disabled={busy} />
              </>
            )}
            {output !== "openLabel" && (
              <>
                <SizeFields value={sizeChoice} onChange={setSizeChoice} disabled={busy} />
                <NativeSelect
                  label={translate("Code format")}
                  data={formats}
                  value={format}
                  disabled={busy}
                  onChange={({ target }) => setFormat(target.value as BarcodeFormat)}
                />
              </>
            )}
            <Step number={output === "direct" ? 3 : 2} title="Copies & Actions" />
            <Group justify="space-between" gap="xs" wrap="nowrap">
              <Text size="xs" c="dimmed">{`${chosen.length} ${translate("products selected")}`}</Text>
              <CopiesField value={copies} onChange={setCopies} />
            </Group>
            {actions[output]}
          </Stack>
        </Paper>
      </Flex>
    </>
  );
}

export default function BarcodeGeneratorPage() {
  const navigate = useNavigate();
  const query = useProducts();
  const retailPriceOf = useRetailPrice();
  // Stays undefined until the products have been read, which differs from an empty list, where no
  // product has a code. Products without a code are left out because there is nothing to encode.
  // The price placed in `sale_price` is the one from `retailPriceOf`, not the product's own field.
  const withCodes = useMemo(
    () =>
      query.data?.flatMap((product) => {
        const { id, name, code, category_id } = product;
        return code ? { id, name, code, sale_price: retailPriceOf(product), category_id } : [];
      }),
    [query.data, retailPriceOf],
  );
  // The query's state is passed on with its data swapped for the prepared list. The generator is a
  // component of its own, so its hooks work with a list that is already there.
  return (
    <Page title="Barcode Generator" onBack={() => navigate("/catalog/products")}>
      <Loaded query={{ ...query, data: withCodes }}>{(products) => <BarcodeGenerator products={products} />}</Loaded>
    </Page>
  );
}
