import { type InjectionKey, inject, onUnmounted, provide, ref } from "vue";
import { closeOnBack } from "../../../ui/backKey.ts";

interface PopupInput {
  type(): number;
  closePopup(): void;
}

const key: InjectionKey<{ inputs: Set<PopupInput>; getInputType(type: number): void }> = Symbol("popupInputs");

/** Within the calling page, an input that opens closes all inputs of another index. */
export function providePopupInputs() {
  const inputs = new Set<PopupInput>();
  const getInputType = (type: number) => {
    for (const input of inputs) if (input.type() !== type) input.closePopup();
  };
  provide(key, { inputs, getInputType });
}

/** The popup of one input; `type` gives its index among the inputs of its page. */
export function usePopupInput(type: () => number) {
  const page = inject(key, undefined);
  const isOpen = ref(false);
  const closePopup = () => {
    isOpen.value = false;
  };
  closeOnBack(() => isOpen.value, closePopup);
  const input = { type, closePopup };
  page?.inputs.add(input);
  onUnmounted(() => page?.inputs.delete(input));

  function openPopup() {
    isOpen.value = true;
    page?.getInputType(type());
  }
  return { isOpen, openPopup, closePopup };
}
