import { defineComponent, watchEffect } from "vue";
import type { Json, WebView } from "../src/phone/phone.ts";

/** The web application in a host page under test. It takes the place of WebFrame.vue. */
export const hosted = {
  src: "",
  /** Every call of one of its functions: the name, then the arguments. */
  calls: [] as [name: string, ...args: Json[]][],
  /** Posts messages, one after another. */
  post(...messages: object[]) {
    for (const message of messages) hosted.postTogether(message);
  },
  postTogether(..._messages: object[]) {},
  load() {},
  takeCalls: () => hosted.calls.splice(0),
};

export default defineComponent({
  props: { src: { type: String, required: true } },
  setup(props, { expose }) {
    watchEffect(() => {
      hosted.src = props.src;
    });
    hosted.calls = [];
    expose({
      onMessage(handler) {
        hosted.postTogether = (...messages) => handler(messages);
        return () => {};
      },
      onLoaded(handler) {
        hosted.load = handler;
        return () => {};
      },
      call: (name, ...args) => hosted.calls.push([name, ...args]),
    } satisfies WebView);
    return () => null;
  },
});
