import { callJSResult, callJSResult_Status } from "./answers.ts";

/** A page that embeds the tool may answer by messages; no other sender is heard. */
export function listenToParentPage() {
  if (window.parent === window) return;
  window.addEventListener("message", ({ source, data }) => {
    const message = data?.message;
    if (source !== window.parent || !message) return;
    if (Number(message.code) === 20058) callJSResult(String(message.text));
    if (Number(message.code) === 20009) callJSResult_Status(String(message.text));
  });
}
