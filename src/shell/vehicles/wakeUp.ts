import { useWebsocketStore } from "../platform/websocketStore.ts";

const LONGEST_WAIT = 10_000;

/** Makes the chosen vehicle's recorder, now in low power, stay awake for so many minutes. Gives whether it agrees. */
export async function wakeUp(minutes: number): Promise<boolean> {
  const { socketTask, recorder } = useWebsocketStore();
  if (!socketTask.connected) return false;

  return new Promise((resolve) => {
    const end = (agrees: boolean) => {
      clearTimeout(timer);
      talk.end();
      resolve(agrees);
    };
    const timer = setTimeout(end, LONGEST_WAIT, false);
    const talk = recorder.talk({ result: (result) => end(result === "Success") });
    talk.set(`$WAKEUP${minutes}`);
  });
}
