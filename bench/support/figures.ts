type Unit = "ms" | "s" | "MB" | "times";

export interface Figure {
  name: string;
  value: number;
  unit?: Unit;
  /** The most that it may be. A figure without one is only for the reader. */
  goal?: number;
  /** The time of the same work in hand-written SQL. */
  bySql?: number;
}

/** One row of the speed table. It reports each of its figures as soon as it has it. */
export type Row = (report: (figure: Figure) => void) => Promise<void>;

const MOST_TIMES_SQL = 3;

/** Below this many milliseconds, a ratio says nothing but what a call costs. */
const LEAST_COMPARED = 5;

export function missesGoal({ value, goal = Infinity, bySql = Infinity }: Figure): boolean {
  return !(value <= goal && value <= Math.max(bySql * MOST_TIMES_SQL, LEAST_COMPARED));
}

const amount = (value: number, unit: Unit) =>
  `${value < 20 ? Number(value.toFixed(unit === "times" ? 2 : 1)) : Math.round(value)} ${unit}`;

function line([name = "", ...cells]: string[]): string {
  return `| ${[name.padEnd(58), ...cells.map((cell) => cell.padStart(10))].join(" | ")} |`;
}

/** The figures are printed as a Markdown table. */
export const tableHead = (title: string) =>
  [line([title, "Measured", "Goal", "By hand", ""]), line(["---", "---:", "---:", "---:", "---"])].join("\n");

export function tableLine(figure: Figure): string {
  const { name, value, goal, bySql, unit = "ms" } = figure;
  const amounts = [value, goal, bySql].map((part) => (part === undefined ? "" : amount(part, unit)));
  return line([name, ...amounts, missesGoal(figure) ? "MISSED" : ""]);
}
