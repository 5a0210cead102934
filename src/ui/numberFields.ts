/** Those with a keypad of digits. A number with a minus needs the whole keyboard, so its field says what it is. */
const numberField = "[type=tel], [inputmode=numeric], [inputmode=decimal], [data-number]";

const isNumberField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.matches(numberField);

const isDigit = (code: number) => /\p{Nd}/u.test(String.fromCodePoint(code));

/** Unicode has the ten digits of each script in a row. */
function plainDigit(digit: string): string {
  const code = digit.codePointAt(0) ?? 0;
  let zero = code;
  while (isDigit(zero - 1)) zero--;
  return String((code - zero) % 10);
}

/**
 * The number as programs write it. A keypad may have a comma for its point, other scripts have their own of both, and
 * copied text its own minus.
 */
function plainNumber({ value, type, inputMode }: HTMLInputElement): string {
  const plain = value
    .replace(/[\uff01-\uff5e]/g, (wide) => String.fromCharCode(wide.charCodeAt(0) - 0xfee0))
    .replace(/\p{Nd}/gu, plainDigit)
    .replace(/[\u066b\u3002]/g, ".")
    .replace(/[\u2013\u2212]/g, "-")
    .replaceAll("\u060c", ",");
  return type === "tel" || inputMode === "numeric" ? plain : plain.replaceAll(",", ".");
}

/**
 * Lets number fields take the digits of every script, and what a keyboard composes only once it is complete: a field
 * that filters it before would get it twice. Install it before anything else that listens to input.
 */
export function installNumberFields() {
  /** How much of the number stands behind the caret. */
  let behind = 0;
  function take(event: Event) {
    const { target: field } = event;
    if (!isNumberField(field)) return;
    if (event.type === "compositionend") return field.dispatchEvent(new Event("input", { bubbles: true }));
    if ((event as InputEvent).isComposing) return event.stopImmediatePropagation();
    behind = field.value.length - Number(field.selectionEnd);
    const plain = plainNumber(field);
    if (plain !== field.value) field.value = plain;
  }
  /** A text that was changed, also by the field itself, has its caret at the end: the next digit would go there. */
  function keepCaret({ target: field }: Event) {
    if (!isNumberField(field)) return;
    const caret = Math.max(0, field.value.length - behind);
    if (caret !== field.selectionEnd) field.setSelectionRange(caret, caret);
  }
  for (const type of ["input", "compositionend"]) addEventListener(type, take, { capture: true });
  addEventListener("input", keepCaret);
}
