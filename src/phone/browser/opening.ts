import { onMounted, reactive } from "vue";

/**
 * What makes one of Vant's popups open and take the focus, else Enter would press the button behind it once more. Vant
 * moves the focus only when a popup opens after it was made.
 */
export function useOpening() {
  const opening = reactive({ show: false, tabindex: 0 });
  onMounted(() => {
    opening.show = true;
  });
  return opening;
}
