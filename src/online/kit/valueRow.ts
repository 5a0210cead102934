/** A row of `ValueRows`. Its value is a text, a picture, tags, or only an arrow. */
export interface ValueRow {
  id?: string;
  label: string;
  value?: string | number;
  picture?: string;
  tags?: readonly string[];
  /** The ids of the tags, before their position. */
  tagId?: string;
  isAlarm?: boolean;
  isLink?: boolean;
  tap?(): void;
}
