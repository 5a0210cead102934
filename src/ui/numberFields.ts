/** Those with a keypad of digits. A number with a minus needs the whole keyboard, so its field says what it is. */
const numberField = "[type=tel], [inputmode=numeric], [inputmode=decimal], [data-number]";

const isDigit = (code: number) => /\p{Nd}/u.test(String.fromCodePoint(code));

/** Unicode has the ten digits of each script in a row. */
function plainDigit(digit: string): string {
  const code = digit.codePointAt(0) ?? 0;
  let zero = code;
  while (isDigit(zero - 1)) zero--;
  return String((code - zero) % 10);
}

/** The number as programs write it. A keypad may have a comma for its point, and other scripts have their own of both. */
function plainNumber({ value, inputMode }: HTMLInputElement): string {
  const plain = value
    .replace(/[\uff01-\uff5e]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0))
    .replace(/\p{Nd}/gu, plainDigit)
    .replace(/[\u066b\u3002]/g, ".")
    .replaceAll("\u060c", ",");
  return inputMode === "decimal" ? plain.replaceAll(",", ".") : plain;
}

/**
 * Lets number fields take the digits of every script, and what a keyboard composes only once it is complete: a field
 * that filters it before would get it twice. Install it before anything else that listens to input.
 */
export function installNumberFields() {
  function take(event: Event) {
    const { target: field } = event;
    if (!(field instanceof HTMLInputElement) || !field.matches(numberField)) return;
    if (event.type === "compositionend") return field.dispatchEvent(new Event("input", { bubbles: true }));
    if ((event as InputEvent).isComposing) return event.stopImmediatePropagation();
    const plain = plainNumber(field);
    if (plain === field.value) return;
    const { selectionStart, selectionEnd } = field;
    field.value = plain;
    field.setSelectionRange(selectionStart, selectionEnd);
  }
  for (const type of ["input", "compositionend"]) addEventListener(type, take, { capture: true });
}
