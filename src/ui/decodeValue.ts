/** A value of a start query. One that isn't encoded may hold a bare "%", and stays as it is. */
export function decodeValue(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}
