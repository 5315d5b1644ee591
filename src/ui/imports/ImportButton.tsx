/*
 * Draws the Import button of a list and, on a click, opens the import page that belongs to that
 * list.
 */
import { IconFileImport } from "@tabler/icons-react";
import { useNavigate } from "react-router";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { type ImportList, importPathOf } from "./lists.ts";

export function ImportButton({ list }: { list: ImportList }) {
  const navigate = useNavigate();
  return <ToolButton label="Import" icon={IconFileImport} onClick={() => navigate(importPathOf(list))} />;
}
