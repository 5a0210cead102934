/**
 * Names the elements of an output's card for three layouts that share one shape. Ids without a
 * position suit a single card, while `unitIds` appends the position so that several cards on one
 * page stay distinct.
 */
export type Control = "Remote" | "Manual" | "Linkage" | "Switch";

/** The element ids of one output's card. */
export interface OutputIds {
  title?: string;
  pin?: string;
  labels?: Record<Control, string>;
  controls: Record<Control, string>;
}

export const sheetIds = (): OutputIds => ({
  controls: { Remote: "output-radio1", Manual: "output-radio2", Linkage: "output-radio3", Switch: "output-switch1" },
});

export const pageIds = (): OutputIds => ({
  ...sheetIds(),
  title: "-lang-outputNo",
  labels: { Remote: "-lang-open", Manual: "-lang-close", Linkage: "-lang-pulse", Switch: "-lang-enable" },
});

/**
 * Position 0 gives "-btn-normalClose_0" for Manual; the test finds that button with the page's own
 * prefix before it.
 */
export function unitIds(position: number): OutputIds {
  // Labels and controls differ only in this middle part, "lang" or "btn".
  const all = (kind: string) => ({
    Remote: `-${kind}-normalOpen_${position}`,
    Manual: `-${kind}-normalClose_${position}`,
    Linkage: `-${kind}-stopOutput_${position}`,
    Switch: `-${kind}-holdOutput_${position}`,
  });
  return { title: `-lang-title_${position}`, pin: `-lang-pin_${position}`, labels: all("lang"), controls: all("btn") };
}
