import { computed, type InjectionKey, inject, provide } from "vue";

/*
 * Element ids, by which automated tests find the controls. A page gives its stem once. Wherever
 * the kit takes an id, one that begins with "-" goes behind that stem, and any other stands as it is.
 */

const stemKey: InjectionKey<() => string | undefined> = Symbol("stem");

const withStem = (stem: string | undefined, id: string | undefined) =>
  id?.startsWith("-") ? stem && stem.replace(/-$/, "") + id : id;

/** Gives the stem to all that is inside the component, and the function that completes the component's own ids. */
export function provideStem(stem: () => string | undefined) {
  provide(stemKey, stem);
  return (id: string | undefined) => withStem(stem(), id);
}

/** The function that completes an id, for a component inside a page. */
export function useStem() {
  const stem = inject(stemKey, () => undefined);
  return (id: string | undefined) => withStem(stem(), id);
}

/** What every row takes. */
export interface RowProps {
  label: string;
  /** Makes the ids "-cell-NAME" (row), "-lang-NAME" (label) and "-btn-NAME" (control; "-input-NAME" for a text). */
  name?: string;
  /** The control's id, or the value's in a row that only shows one. */
  id?: string;
  cellId?: string;
  labelId?: string;
}

/** What the rows with a picker take besides. */
export interface PickerProps extends RowProps {
  title?: string;
  disabled?: boolean;
  valueId?: string;
  popupId?: string;
  pickerId?: string;
  /** Asked at Confirm: a choice that it refuses leaves the picker open. */
  accepts?: (values: string[]) => boolean;
}

/** A row's ids: `cell` is what `RowCell` takes, `control` the id of its control. */
export function useRowIds(props: RowProps, kind: "btn" | "input" | "lang" = "btn") {
  const full = useStem();
  const named = (part: string) => (props.name === undefined ? undefined : `-${part}-${props.name}`);
  return {
    full,
    control: computed(() => full(props.id ?? named(kind))),
    cell: computed(() => ({
      label: props.label,
      id: full(props.cellId ?? named("cell")),
      labelId: full(props.labelId ?? (kind === "lang" ? undefined : named("lang"))),
    })),
  };
}
