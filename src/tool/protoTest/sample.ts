/** A JSON object that stands for a message: its keys are the fields, in their order. */
export type Sample = { [key: string]: unknown };

/** What is wrong with a sample; `key` says where, as in "pos.x". */
export class SampleError extends Error {
  readonly fault: "notObject" | "badKey" | "badValue";
  readonly key: string;

  constructor(fault: SampleError["fault"], key = "") {
    super(`${fault} ${key}`);
    this.fault = fault;
    this.key = key;
  }
}

export const isRecord = (value: unknown): value is Sample =>
  typeof value === "object" && value !== null && !Array.isArray(value);

export function readSample(text: string): Sample {
  const sample: unknown = JSON.parse(text);
  if (!isRecord(sample)) throw new SampleError("notObject");
  return sample;
}
