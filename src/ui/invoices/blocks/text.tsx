import { Text, View } from "@react-pdf/renderer";
import type { ReactNode } from "react";
import type { Detail } from "../model/rows.ts";
import { isUrdu } from "./fonts.ts";
import { bold, row, type Style, share } from "./styles.ts";

export type TextLine = string | readonly [text: string, style: Style];

/** Urdu reaches above and below the usual leading. Without one, the kit gives a line the height of its font. */
const leadingFor = (text: string): Style => (isUrdu(text) ? { lineHeight: 0 } : {});

export const textOf = (line: TextLine) => (typeof line === "string" ? line : line[0]);

/** Texts under one another; an empty one takes no room. */
export function Lines({ lines, style }: { lines: TextLine[]; style?: Style }) {
  return (
    <View style={style}>
      {lines.filter(textOf).map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a document is drawn once
        <Text key={index} style={{ ...(typeof line === "string" ? {} : line[1]), ...leadingFor(textOf(line)) }}>
          {textOf(line)}
        </Text>
      ))}
    </View>
  );
}

interface DetailsProps {
  details: Detail[];
  labelWidth: number;
  labelStyle?: Style;
  valueStyle?: Style;
  style?: Style;
}

/** Rows of a label, a colon and a value, each in its column. */
export function Details({ details, labelWidth, labelStyle, valueStyle, style }: DetailsProps) {
  return (
    <View style={style}>
      {details.map(([label, value]) => (
        <View key={label} style={row}>
          <Text style={{ width: labelWidth, ...labelStyle }}>{label}</Text>
          <Text style={{ width: 8 }}>:</Text>
          <Text style={{ ...share(), ...valueStyle, ...leadingFor(value) }}>{value}</Text>
        </View>
      ))}
    </View>
  );
}

/** A bold label with its value on the same line; nothing without a value. */
export function Labelled({ label, value, style }: { label: string; value: string; style?: Style }) {
  if (!value) return null;
  return (
    <Text style={style}>
      <Text style={bold}>{label}</Text>
      {value}
    </Text>
  );
}

/** How a theme sets its titled sections. */
export interface SectionLook {
  style?: Style;
  titleStyle?: Style;
  bodyStyle?: Style;
}

export function Section({ title, children, ...look }: SectionLook & { title: string; children: ReactNode }) {
  return (
    <View style={look.style}>
      <Text style={{ ...bold, marginBottom: 3, ...look.titleStyle }} minPresenceAhead={14}>
        {title}
      </Text>
      <View style={look.bodyStyle}>{children}</View>
    </View>
  );
}

/** A section of plain text; nothing without the text. */
export function TextSection({ text, ...section }: SectionLook & { title: string; text: string }) {
  if (!text) return null;
  return (
    <Section {...section}>
      <Text style={leadingFor(text)}>{text}</Text>
    </Section>
  );
}

const WHOLE_TEXT_LINES = 22;

/** Keeps a block on one page, unless its free texts are so long that the page would cut them off. */
export function KeptWhole({ texts, style, children }: { texts: string[]; style?: Style; children: ReactNode }) {
  const lines = texts
    .flatMap((text) => text.split("\n"))
    .reduce((all, line) => all + 1 + Math.floor(line.length / 55), 0);
  return (
    <View wrap={lines > WHOLE_TEXT_LINES} style={style}>
      {children}
    </View>
  );
}
