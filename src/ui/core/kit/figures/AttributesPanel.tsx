import { attributeTexts } from "#shared/customAttributes.ts";
import { Detail, DetailPanel } from "./Detail.tsx";

/** The values of a record's custom attributes. Nothing for a record without any. */
export function AttributesPanel({ stored }: { stored: string | null }) {
  const attributes = attributeTexts(stored);
  if (attributes.length === 0) return null;
  return (
    <DetailPanel title="Custom Attributes">
      {attributes.map(({ name, text }) => (
        <Detail key={name} label={name || "-"}>
          {text}
        </Detail>
      ))}
    </DetailPanel>
  );
}
