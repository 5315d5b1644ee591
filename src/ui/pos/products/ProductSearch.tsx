import { Box, Loader, Paper, Text, TextInput } from "@mantine/core";
import { useDebouncedCallback } from "@mantine/hooks";
import { IconBarcode } from "@tabler/icons-react";
import {
  type FocusEvent,
  type FormEvent,
  type KeyboardEvent,
  memo,
  startTransition,
  useMemo,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import type { ProductGraph } from "#shared/records/index.ts";
import { formatFixedAmount } from "#shared/values/money.ts";
import { stockText } from "#ui/catalogue/index.ts";
import { findMatches } from "#ui/core/kit/fields/matching.ts";
import { selectFigure } from "#ui/core/kit/fields/selectFigure.ts";
import { keepInView } from "#ui/core/kit/keepInView.ts";
import { keepInWindow } from "#ui/core/kit/keepInWindow.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { chordOf } from "#ui/core/kit/page/chords.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import type { Query } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { useHeldCodes } from "#ui/vouchers/index.ts";
import { namedRow } from "../engine/actions.ts";
import { focusCell, PRODUCT_SEARCH_ID } from "../keys/focus.ts";
import { findNamed, type Goods } from "./goods.ts";
import classes from "./ProductSearch.module.css";
import { useMissed } from "./useMissed.ts";

const MOST_SHOWN = 60;
/** Keys that follow each other faster than this come from a scanner, and nobody reads the list between them. */
const BURST_MS = 35;
const LIST_ID = "pos-product-matches";
/** In the empty field, these are for the goods that were named last. */
const rowKeys = ["Alt+E", "Delete"];

interface Listed {
  products: ProductGraph[];
  /** The row that Enter takes while nobody has chosen another. -1 is for none. */
  first: number;
}

/** What Enter takes leads, whatever else holds the same digits. */
function listFor(goods: Goods | undefined, typed: string): Listed {
  if (!goods) return { products: [], first: -1 };
  const matches = findMatches(goods.entries, typed, MOST_SHOWN, true);
  const named = findNamed(goods, typed, matches);
  const others = matches.map(({ entry }) => entry.product).filter((product) => product !== named);
  return named ? { products: [named, ...others], first: 0 } : { products: others, first: -1 };
}

const entered = (goods: Goods | undefined, typed: string, chosen?: number) =>
  chosen === undefined ? goods && findNamed(goods, typed) : listFor(goods, typed).products[chosen];

interface MatchListProps {
  goods: Goods | undefined;
  typed: string;
  products: ProductGraph[];
  marked: number;
}

const MatchList = memo(function MatchList({ goods, typed, products, marked }: MatchListProps) {
  return (
    <>
      <div id={LIST_ID} role="listbox" aria-label={translate("Products")} tabIndex={-1} className={classes.list}>
        {products.map((product, index) => (
          <div
            key={product.id}
            id={`${LIST_ID}-${index}`}
            ref={index === marked ? keepInView : undefined}
            role="option"
            tabIndex={-1}
            aria-selected={index === marked}
            data-index={index}
            className={classes.option}
          >
            <span>{product.name}</span>
            <span>{product.code || "-"}</span>
            <span>{formatFixedAmount(product.sale_price)}</span>
            <span>{stockText(product)}</span>
          </div>
        ))}
        {products.length === 0 && (
          <Text c="dimmed" p="xs">
            {translate(goods ? "No Records Found." : "Loading...")}
          </Text>
        )}
      </div>
      {typed && (
        <Text size="xs" c="dimmed" bg="gray.0" px="md" py={4} truncate>
          {translate("Search")}: {typed}
        </Text>
      )}
    </>
  );
});

interface ProductSearchProps {
  goods: Query<Goods>;
  placeholder: string;
  onPick(product: ProductGraph): void;
}

/**
 * Finds goods by name or code. Unlike the kit's picker it is made for a scanner: the list is drawn only when the keys
 * leave time for it, and Enter goes by the text, never by what is drawn.
 */
export const ProductSearch = memo(function ProductSearch({ goods, placeholder, onPick }: ProductSearchProps) {
  const dispatch = useAppDispatch();
  const field = useRef<HTMLInputElement>(null);
  /** The text that the list is drawn for; null while it is closed. */
  const [listed, setListed] = useState<string | null>(null);
  /** The row that the arrow keys have marked. */
  const [chosen, setChosen] = useState<number>();
  const isOpen = listed !== null;
  const { products, first } = useMemo(
    () => listFor(isOpen ? goods.data : undefined, listed ?? ""),
    [goods.data, isOpen, listed],
  );
  const marked = chosen ?? first;

  const lastInput = useRef(0);
  const listAfterBurst = useDebouncedCallback(setListed, BURST_MS);

  const { hold } = useHeldCodes(Boolean(goods.data), (code) => {
    const product = entered(goods.data, code);
    if (product) return onPick(product);
    notify.warning("Product not found");
    missed.miss(code);
  });

  /** The text stays in sight, and gives way to the next name. */
  function miss(typed: string) {
    field.current?.select();
    missed.miss(typed);
  }

  function leave({ currentTarget }: FocusEvent<HTMLInputElement>) {
    list(null);
    // Whoever looks something up in another window goes on typing afterwards.
    if (document.activeElement !== currentTarget) missed.leave(currentTarget.value);
  }

  function list(text: string | null) {
    listAfterBurst.cancel();
    setChosen(undefined);
    startTransition(() => setListed(text));
  }

  function onInput({ currentTarget: { value }, timeStamp }: FormEvent<HTMLInputElement>) {
    const mayBeScan = value.length === 1 || timeStamp - lastInput.current < BURST_MS;
    lastInput.current = timeStamp;
    if (!value || !mayBeScan) return list(value || null);
    setChosen(undefined);
    listAfterBurst(value);
  }

  /** Whether Tab found no goods: the figure behind it is the quantity of what they were to be, and nobody's code. */
  const awaitsQuantity = useRef(false);

  function empty() {
    awaitsQuantity.current = false;
    listAfterBurst.cancel();
    if (field.current) field.current.value = "";
    setChosen(undefined);
    setListed(null);
  }
  const missed = useMissed(empty);

  function clear() {
    missed.forget(field.current?.value ?? "");
    empty();
  }

  function pick(product: ProductGraph | undefined) {
    if (!product) return;
    clear();
    onPick(product);
  }

  /** Leads to the quantity of what is typed here, or else of the goods that were named last. */
  function answerTab(event: KeyboardEvent<HTMLInputElement>) {
    const { value } = event.currentTarget;
    const typed = missed.isSettled(value) ? "" : value.trim();
    const product = (typed || chosen !== undefined) && entered(goods.data, value, chosen);
    if (product) flushSync(() => pick(product));
    const row = dispatch(namedRow());
    if (!typed && row === null) return;
    event.preventDefault();
    awaitsQuantity.current = Boolean(typed && !product);
    if (awaitsQuantity.current) miss(typed);
    else focusCell(row);
  }

  /** Whether the last key was a Delete for the text here. Another one right behind it is none for goods. */
  const hasDeleted = useRef(false);

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    const { key, currentTarget } = event;
    const typed = currentTarget.value;
    const isIdle = !typed && !isOpen;
    const isSurplus = hasDeleted.current && key === "Delete" && !typed;
    hasDeleted.current = key === "Delete" && typed !== "";
    if (isSurplus) return;
    if (key === "Tab") return answerTab(event);
    // Ctrl+Enter saves, which picks no goods by itself.
    if (chordOf(event).startsWith("Ctrl")) return;
    if (key === "Backspace" || key === "Delete") missed.forget(typed);
    if (isIdle && rowKeys.includes(chordOf(event))) {
      const isFree = dispatch(namedRow())?.dispatchEvent(new KeyboardEvent("keydown", event.nativeEvent)) ?? true;
      if (isFree) return;
    } else if (isIdle && key === "ArrowDown") list("");
    else if (isIdle) return;
    else if (key === "Enter" && !goods.data && !goods.error) {
      hold(typed.trim());
      clear();
    } else if (key === "Enter") {
      const isQuantity = awaitsQuantity.current && chosen === undefined && /^\d{1,3}(\.\d+)?$/.test(typed.trim());
      awaitsQuantity.current = false;
      const product = isQuantity ? undefined : entered(goods.data, typed, chosen);
      if (product) pick(product);
      else miss(typed);
    } else if (key === "ArrowDown" || key === "ArrowUp") {
      const { products, first } = listFor(goods.data, typed);
      setListed(typed);
      const next = (chosen ?? first) + (key === "ArrowDown" ? 1 : -1);
      setChosen(Math.max(Math.min(next, products.length - 1), 0));
    } else if (key === "Escape") clear();
    else return;
    event.preventDefault();
    event.stopPropagation();
  }

  return (
    <Box pos="relative">
      <TextInput
        ref={field}
        id={PRODUCT_SEARCH_ID}
        role="combobox"
        size="md"
        autoFocus
        autoComplete="off"
        aria-label={translate(placeholder)}
        aria-busy={!goods.data}
        aria-expanded={isOpen}
        aria-controls={isOpen ? LIST_ID : undefined}
        aria-activedescendant={isOpen && marked >= 0 ? `${LIST_ID}-${marked}` : undefined}
        placeholder={translate(placeholder)}
        leftSection={<IconBarcode size={20} stroke={1.6} />}
        rightSection={!goods.data && !goods.error && <Loader size={14} />}
        error={goods.error && translate(goods.error)}
        {...selectFigure}
        onInput={onInput}
        onClick={(event) => list(event.currentTarget.value)}
        onKeyDown={onKeyDown}
        onBlur={leave}
      />
      {isOpen && (
        <Paper
          ref={keepInWindow}
          withBorder
          shadow="md"
          className={classes.matches}
          onMouseDown={(event) => event.preventDefault()}
          onClick={({ target }) => {
            const option = target instanceof Element ? target.closest<HTMLElement>("[data-index]") : null;
            pick(products[Number(option?.dataset.index)]);
          }}
        >
          <MatchList goods={goods.data} typed={listed} products={products} marked={marked} />
        </Paper>
      )}
    </Box>
  );
});
