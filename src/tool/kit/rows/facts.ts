/** One line of a `SummaryCard`. */
export interface Fact {
  label: string;
  value: string;
  /** Colours the value green or red. */
  good?: boolean;
  id?: string;
  labelId?: string;
  valueId?: string;
}
