import { shallowRef } from "vue";

/** The texts of one language with the form of the model language: the same entries and list lengths. */
export type Texts<T> = T extends string ? string : { readonly [K in keyof T]: Texts<T[K]> };

type Names<T> = keyof T & (string | number);
type TextPath<T, P extends string> = T extends string
  ? P
  : T extends readonly (infer I)[]
    ? TextPath<I, `${P}[${number}]`>
    : { [K in Names<T>]: TextPath<T[K], `${P}.${K}`> }[Names<T>];
type ListPath<T, P extends string> = T extends string
  ? never
  : T extends readonly (infer I)[]
    ? I extends string
      ? P
      : ListPath<I, `${P}[${number}]`>
    : { [K in Names<T>]: ListPath<T[K], `${P}.${K}`> }[Names<T>];
/** The keys of all single texts: "toast[1]", "login.inputPwd". */
export type TextKey<Model> = { [F in Names<Model>]: TextPath<Model[F], `${F}`> }[Names<Model>];
/** The keys of all lists of texts. */
export type ListKey<Model> = { [F in Names<Model>]: ListPath<Model[F], `${F}`> }[Names<Model>];

/** What stands under a name: an entry of a group, or a position of a list; never where there is none. */
type Entry<T, Name extends string> = Name extends keyof T
  ? T[Name]
  : T extends readonly (infer Item)[]
    ? `${number}` extends Name
      ? Item
      : number extends T["length"]
        ? Item
        : never
    : Name extends `${infer Code extends keyof T & number}`
      ? T[Code]
      : never;
/** What stands under a key like "cameraInfo.title[2]". */
type At<T, Key extends string> = Key extends ""
  ? T
  : Key extends `${infer Group}.${infer Rest}`
    ? At<At<T, Group>, Rest>
    : Key extends `${infer Name}[${infer Position}]${infer Rest}`
      ? At<Entry<Name extends "" ? T : Entry<T, Name>, Position>, Rest>
      : Entry<T, Key>;

/** The look-up of one application's texts, of which only the language in use is loaded. */
export function createCatalogue<Model extends object>() {
  const current = shallowRef<object>({});

  const find = (key: string) =>
    key
      .split(/[.[\]]+/)
      .filter(Boolean)
      .reduce<unknown>((at, part) => (at as Record<string, unknown> | undefined)?.[part], current.value);

  return {
    /** Switches the language; call it before the first page is created. */
    use(texts: Texts<Model>) {
      current.value = texts;
    },
    /** The text of a key with `{name}` filled from the values; a key that is missing shows as the key. */
    t<Key extends TextKey<Model>>(
      key: Key & ([At<Model, Key>] extends [never] ? never : unknown),
      values: Record<string, string | number> = {},
    ): string {
      const text = find(key);
      return typeof text === "string" ? text.replace(/\{(\w+)\}/g, (hole, name) => String(values[name] ?? hole)) : key;
    },
    /** All texts of a list, to be named: `const [title, password] = list("wifiSettings.wifiAp")`. */
    list<Key extends ListKey<Model>>(key: Key) {
      return (find(key) ?? []) as Texts<At<Model, Key>>;
    },
  };
}

/** A text with its number, as in "Channel 3". Chinese needs no blank between them. */
export const withNumber = (text: string, number: string | number): string =>
  `${text}${/[\p{Script=Han}\s]$/u.test(text) ? "" : " "}${number}`;

/** Writes the tables into the target, group by group and lists by position; the later text wins. */
export function mergeMessages<Merged extends object>(target: object, ...tables: [Merged, ...object[]]): Merged {
  for (const [key, value] of tables.flatMap((table) => Object.entries(table))) {
    const known = Reflect.get(target, key);
    Reflect.set(target, key, typeof value === "object" && known ? mergeMessages(known, value) : value);
  }
  return target as Merged;
}

type Changes<T> = T extends string | readonly unknown[] ? T : { readonly [K in keyof T]?: Changes<T[K]> };

/** The texts of a country or an edition: those of its base language, with some worded otherwise. */
export const variantOf = <Base extends object>(base: Base, changes: NoInfer<Changes<Base>>): Base =>
  mergeMessages({}, structuredClone(base), changes);
