import { onMounted, onUnmounted } from "vue";
import type { HostCallbacks } from "../../protocol/host.ts";

/** The shell answers by calling global functions of this page. */
export const hostCallbacks = globalThis as Partial<HostCallbacks>;

/** Takes the shell's calls of one function while the component is mounted; of two components the later one does. */
export function useHostCallback<Name extends keyof HostCallbacks>(name: Name, callback: HostCallbacks[Name]) {
  onMounted(() => {
    hostCallbacks[name] = callback;
  });
  onUnmounted(() => {
    if (hostCallbacks[name] === callback) delete hostCallbacks[name];
  });
}
