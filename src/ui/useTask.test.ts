// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { defineComponent, h, KeepAlive, nextTick, reactive } from "vue";
import { mounted } from "../../test/mounted.ts";
import { onTopKey } from "../phone/onTop.ts";
import { useTask } from "./useTask.ts";

test("A task takes one tap at a time, and tells its outcome only while its page is on top", async () => {
  const view = reactive({ page: "form" });
  let isTopPage = true;
  let answer = (_reply: string) => {};
  const told: string[] = [];
  let task!: ReturnType<typeof useTask<[]>>;
  const Form = defineComponent({
    setup() {
      task = useTask(async () => {
        const reply = await new Promise<string>((resolve, reject) => {
          // An empty reply makes the work fail, so `answered("")` takes the rejecting path.
          answer = (text) => (text ? resolve(text) : reject(new Error("no answer")));
        });
        return () => told.push(reply);
      });
      return () => null;
    },
  });
  const Other = { render: () => null };
  const { unmount } = mounted({
    provide: { [onTopKey as symbol]: () => isTopPage },
    render: () => h(KeepAlive, () => h(view.page === "form" ? Form : Other)),
  });

  async function answered(reply: string, meanwhile: () => unknown = () => {}) {
    // The first call runs at once up to its wait, so `busy` and `answer` are set before the
    // second. That one must return without calling the work, or it would replace `answer` and
    // never end.
    const running = task.run();
    await task.run();
    expect(task.busy.value).toBe(true);
    await meanwhile();
    answer(reply);
    // `run` clears `busy` but passes the rejection on, so the failure is caught here.
    await running.catch(() => told.push("failed"));
    expect(task.busy.value).toBe(false);
  }
  await answered("first");
  await answered("");
  await answered("covered by another page", () => (isTopPage = false));
  isTopPage = true;
  await answered("another route", () => {
    // KeepAlive deactivates the form without unmounting it, so the same task can tell its outcome
    // again after the return.
    view.page = "other";
    return nextTick();
  });
  view.page = "form";
  await nextTick();
  await answered("back again");
  await answered("closed", unmount);
  expect(told).toEqual(["first", "failed", "back again"]);
});
