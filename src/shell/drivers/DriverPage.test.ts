// @vitest-environment happy-dom
import { createPinia, setActivePinia } from "pinia";
import { beforeEach, expect, test, vi } from "vitest";
import { useFakePhone } from "../../../test/fakePhone.ts";
import { mounted } from "../../../test/mounted.ts";
import { heldReply, replies, settled } from "../../../test/settled.ts";
import { useAppStore } from "../edition/appStore.ts";
import { createDriver, uploadDriverImage } from "../platform/services.ts";
import { loadTexts, t } from "../texts.ts";
import DriverPage from "./DriverPage.vue";
import { usePhotos } from "./photos.ts";

vi.mock("../platform/services.ts");

/**
 * The composable runs in the `setup` of an empty component, so that it has a component instance
 * around it. Mounting calls `setup` synchronously, so `list` is set by the time it is returned.
 */
function photosOfPage() {
  let list!: ReturnType<typeof usePhotos>;
  mounted({
    setup() {
      list = usePhotos();
      return () => null;
    },
  });
  return list;
}
/**
 * Success takes two codes: the HTTP status and the platform's own code in the body. A test can let
 * either of them fail.
 */
const uploaded = (imageId: number) => ({ statusCode: 200, data: { code: 200, data: { imageId } } });

let phone: ReturnType<typeof useFakePhone>;
// Replies that one test queued and did not use would otherwise reach the next one, and so would
// the vehicles and company in the store.
beforeEach(async () => {
  vi.resetAllMocks();
  setActivePinia(createPinia());
  phone = useFakePhone();
  await loadTexts("en");
});

// The name is the position plus one, while `imageId` tells which photo it really is. With photo 2
// chosen, deleting photo 0 moves the choice to position 1, "Picture 2", still image 2. Deleting
// the chosen last photo falls back to the first. Deleting the chosen middle one lets its successor
// move up into position 1. Without photos nothing is chosen.
test.each([
  { photos: 3, chosen: 2, deleted: 0, name: "Picture 2", imageId: 2 },
  { photos: 3, chosen: 2, deleted: 2, name: "Picture 1", imageId: 0 },
  { photos: 3, chosen: 1, deleted: 1, name: "Picture 2", imageId: 2 },
  { photos: 3, chosen: 0, deleted: 1, name: "Picture 1", imageId: 0 },
  { photos: 1, chosen: 0, deleted: 0, name: "", imageId: undefined },
])("deleting photo $deleted of $photos while $chosen is chosen", async ({ photos, chosen, deleted, name, imageId }) => {
  replies(uploadDriverImage, ...[0, 1, 2].map(uploaded));
  const list = photosOfPage();
  for (let count = 0; count < photos; count++) await list.choosePhoto();
  // Each upload chooses its own photo, so the wanted choice can be made only after the last one.
  list.selectPhoto(chosen);
  await list.deletePhoto(deleted);
  expect([list.photoName.value, list.chosen.value?.fileData.imageId]).toEqual([name, imageId]);
});

// The three ways to fail are a rejected request, a bad HTTP status and a refusal by the platform.
// Each has its own text, and each must also end the loading mask.
test.each([
  [new Error("cut"), "driver.lang14"],
  [{ statusCode: 502 }, "errMsg.code997"],
  [{ statusCode: 200, data: { code: 1301 } }, "errMsg.code1301"],
] as const)("an upload that fails with %j adds nothing", async (reply, text) => {
  replies(uploadDriverImage, reply);
  const list = photosOfPage();
  await list.choosePhoto();
  expect([list.urls.value, phone.toasts, phone.loading]).toEqual([[], [t(text)], false]);
});

test("a driver is created once, with the company and the vehicles from the tree", async () => {
  const id = "#src-pagesE-views-photo-index-";
  const app = useAppStore();
  const { tap, type, texts } = mounted(DriverPage);
  replies(uploadDriverImage, uploaded(4));
  // The two selections overlap. Without repeats they give A1, B2 and C3, and the deleted B2 leaves
  // A1 and C3, which the page shows as "A1 +1".
  const selections = [{ list: ["A1", "B2"] }, { list: ["B2", "C3", "A1"] }];
  app.SET_DEVICE_TREE_LIST(selections as never);
  app.DELETE_DEVICE_LIST(["B2"]);
  // Each round submits first and then fills in one more field, so every submit is stopped by the
  // next missing one. The six toasts thus prove the order of the page's checks.
  for (const fill of [
    () => type(`${id}input-name`, "Ann"),
    () => app.SET_COMPANY({ id: 2, name: "North" }),
    ...["idCard", "driverLicense", "qualification"].map((name) => () => type(`${id}input-${name}`, name)),
    () => tap(`${id}btn-addPhoto`),
  ]) {
    await tap(`${id}btn-submit`);
    await fill();
  }
  await settled();
  // `splice(0)` reads the toasts and empties the list, so the later expectation sees those of the
  // submits alone.
  expect(phone.toasts.splice(0)).toEqual(([5, 7, 8, 9, 10, 12] as const).map((text) => t(`driver.lang${text}`)));
  expect(texts(`${id}btn-deviceSelect`)).toEqual(["A1 +1"]);

  // The held reply keeps the first request running while the second tap arrives, and that tap must
  // not send another. A reply without a status counts as unanswered and leaves the form ready for
  // a new try, so three taps make two calls.
  const answer = heldReply(createDriver);
  await tap(`${id}btn-submit`);
  await tap(`${id}btn-submit`);
  await answer({ errMsg: "request:fail" });
  replies(createDriver, { statusCode: 200, data: { code: 200 } });
  await tap(`${id}btn-submit`);
  await settled();
  expect([phone.toasts, phone.loading]).toEqual([[t("errMsg.unanswered"), t("driver.lang13")], false]);
  expect(createDriver).toHaveBeenCalledTimes(2);
  expect(createDriver).toHaveBeenLastCalledWith({
    name: "Ann",
    gender: 1,
    companyId: 2,
    phone: "",
    qualificationCode: "qualification",
    licenseNumber: "driverLicense",
    identityId: "idCard",
    description: "",
    source: 1,
    imageId: 4,
    devices: [{ deviceId: "A1" }, { deviceId: "C3" }],
    images: [{ imageId: 4 }],
  });
  // Leaving the page empties the company and the selections in the shared store, so the next
  // driver does not start with them.
  phone.page.unload?.();
  expect([app.treeCompany, app.treeList]).toEqual([{}, []]);
});
