import { useState } from "react";
import type { MouseHandlerDataParam } from "recharts";
import type { Point } from "./axis.ts";

/** The labels of two points, in either order. */
type Span = [from: string, to: string];

function within(points: Point[], span: Span): Point[] {
  const ends = span.map((label) => points.findIndex((point) => point.label === label));
  return points.slice(Math.min(...ends), Math.max(...ends) + 1);
}

/** Narrows a chart to the points that the pointer is dragged across. Spread `handlers` on the chart. */
export function useZoom(points: Point[]) {
  const [zoomed, setZoomed] = useState<{ span: Span; of: string } | null>(null);
  const [dragged, setDragged] = useState<Span | null>(null);
  const axis = points.map(({ label }) => label).join();
  // Another period has other points, and starts whole.
  const shown = zoomed?.of === axis ? within(points, zoomed.span) : points;
  const handlers = {
    onMouseDown: ({ activeLabel: at }: MouseHandlerDataParam) => setDragged(at ? [String(at), String(at)] : null),
    onMouseMove: ({ activeLabel: at }: MouseHandlerDataParam) =>
      at && setDragged((span) => span && [span[0], String(at)]),
    onMouseUp() {
      if (dragged && dragged[0] !== dragged[1]) setZoomed({ span: dragged, of: axis });
      setDragged(null);
    },
    onMouseLeave: () => setDragged(null),
  };
  return { shown, dragged, handlers, reset: shown.length < points.length ? () => setZoomed(null) : undefined };
}
