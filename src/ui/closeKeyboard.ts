/** Takes the focus from the field that has it: the field checks its value, and the phone's keyboard goes. */
export function closeKeyboard() {
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
}
