// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { fakeRtc } from "../../../test/fakeRtc.ts";
import { openOnlinePage } from "../../../test/onlinePage.ts";
import { phoneNetwork } from "../../ui/phoneNetwork.ts";
import { useOnlineCarStore } from "../host/carStore.ts";
import { useOnlineUserStore } from "../host/userStore.ts";
import { mediaApi } from "../platform/mediaApi.ts";
import { formatFileSize } from "./useMediaDownload.ts";

// Vitest hoists these mocks above the imports, so the page's own modules get them as well.
vi.mock("../player/flvPlayer.ts", () => ({ preloadDecoder() {} }));
vi.mock("../player/still.ts", () => ({ jpegOf: () => "data:still" }));

const all = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];

/** At noon of 10 September 2025, on the tab of a type. */
async function openSearch(type: "video" | "image" = "video") {
  const rtc = fakeRtc();
  // The clock is set while the page is being prepared, before its form works out dates. Months
  // count from 0 here, so 8 is September.
  const page = await openOnlinePage("/videoReplay", { prepare: () => vi.setSystemTime(new Date(2025, 8, 10, 12)) });
  if (type === "image") await page.tap(all(".van-tab")[1] as HTMLElement);
  await page.pass(100);
  // What changes during a test is given as functions, which look at the document or the platform
  // anew with each call.
  return {
    ...page,
    ...rtc,
    rows: () => all("[id^=data]").length,
    streams: () => page.platform.streams.status().streams,
    // Opens a picker by its button, taps the option with exactly this text and confirms. The waits
    // let the popup open and close.
    async choose(id: string, text: string) {
      await page.tap(id);
      await page.pass(500);
      // Several popups may be in the document at once, so the one that is visible and holds a
      // picker is taken.
      const sheet = all(".van-popup").find(
        (popup) => popup.style.display !== "none" && popup.querySelector(".van-picker"),
      );
      const item = [...(sheet?.querySelectorAll("li") ?? [])].find((option) => option.textContent === text);
      await page.tap(item as HTMLElement);
      await page.tap(sheet?.querySelector(".van-picker__confirm") as HTMLElement);
      await page.pass(500);
    },
    async search() {
      await page.tap(`-${type}-btn-search`);
      await page.pass(100);
    },
  };
}

test("a recorder's videos are searched by the form's values, and listed by channel", async () => {
  const page = await openSearch();
  // Chooses the three days before today, 7 to 9 September, as the expected times below show. There
  // the month counts from 1, unlike in a Date.
  await page.tap("-video-btn-quickTime-7");
  await page.choose("-video-btn-flowType", "Sub stream");
  await page.choose("-video-btn-chn", "Channel 4");
  await page.search();
  expect(JSON.parse(sessionStorage.getItem("videoListParam") ?? "")).toEqual({
    deviceId: page.vehicle.deviceId,
    logicalChannel: [4],
    startTime: [2025, 9, 7, 0, 0, 0],
    endTime: [2025, 9, 9, 23, 59, 59],
    avType: 0,
    streamType: 2,
    searchFileType: 0,
    storeType: 0,
  });
  expect(page.rows()).toBe(24);
  expect(page.text("data0")).toMatch(/Channel 4.*2025-09-07 07:12:40.*07:30:00.*\d\.\d\dMB.*00:17:20.*Sub stream/);

  await page.back();
  await page.choose("-video-btn-chn", "All channels");
  await page.search();
  // The last character of the label is the channel. Each channel has 24 rows, so row 23 is the
  // last of channel 1 and row 24 the first of channel 2.
  expect([0, 23, 24].map((row) => page.text(`-lang-channel-${row}`).at(-1))).toEqual(["1", "1", "2"]);
});

test("a list that is late times out, and still shows when it comes", async () => {
  const page = await openSearch();
  // The handler decides about each request by its name: true lets it through at once, and a
  // promise holds it until it is fulfilled. Only the list is held here, for 20 s.
  page.platform.onRequest = (name) => name !== "10010" || new Promise((done) => setTimeout(done, 20_000));
  await page.search();
  // With the 100 ms of the search this is just past 15 s, where the wait ends. The 5 s that follow
  // reach the answer at 20 s, whose rows then replace the sign for no data.
  await page.pass(15_000);
  expect([page.toast(), page.has("-lang-noData")]).toEqual(["Loading timed out. Try again later.", true]);
  await page.pass(5000);
  expect([page.rows(), page.has("-lang-noData")]).toEqual([40, false]);
});

// first counts the searches asked up to the check some three seconds after the line is mended, and
// again those of the two seconds after it. So 1 and 1 means once on each connection, and 0 and 1 a
// search that had to wait for the new one. The row with no results makes sure that an empty answer
// ends the wait as well.
test.each([
  { begun: "before the cut", first: 1, again: 1, rows: 40 },
  { begun: "before the cut", first: 1, again: 1, rows: 0, storage: "Backup storage" },
  { begun: "without a connection", first: 0, again: 1, rows: 40 },
  { begun: "during the new login", first: 1, again: 0, rows: 40 },
])(
  "a search that is begun $begun is answered by the new connection, which gets it once ($rows rows)",
  async (search) => {
    const { begun, first, again, rows, storage = "All storage" } = search;
    const page = await openSearch();
    await page.choose("-video-btn-storageType", storage);
    // splice empties the shared list, so each call counts only what was asked since the one
    // before.
    const searches = () => page.asked.splice(0).filter((name) => name === "10010").length;
    // Half a second for every other request stretches the new login, which leaves time to begin a
    // search in the middle of it.
    page.platform.onRequest = (name) => new Promise((done) => setTimeout(done, name === "10010" ? 1000 : 500));
    if (begun === "before the cut") await page.search();
    page.cutLine();
    if (begun === "without a connection") await page.search();
    page.mendLine();
    await page.pass(3000);
    if (begun === "during the new login") await page.search();
    expect([searches(), page.toast()]).toEqual([first, "Loading..."]);
    await page.pass(2000);
    expect([searches(), page.rows(), page.has("-lang-noData"), page.toast()]).toEqual([again, rows, !rows, undefined]);
    // A second cut after the answer: a search that has been answered must not be asked again, and
    // its rows have to stay.
    page.cutLine();
    page.mendLine();
    await page.pass(5000);
    expect([searches(), page.rows()]).toEqual([0, rows]);
  },
);

test("a picture search that the platform doesn't answer says so, unlike one that finds nothing", async () => {
  const page = await openSearch("image");
  const request = vi.mocked(phoneNetwork.request);
  // The request itself fails here. Further down an empty body with status 200 takes its place, a
  // valid reply that lists nothing, and the page has to tell the two apart.
  request.mockImplementation(() => ({ done: Promise.reject(new Error("offline")), abort() {} }));
  await page.search();
  await page.pass(6000);
  expect([page.toast(), page.rows()]).toEqual(["Loading timed out. Try again later.", 0]);
  const empty = Promise.resolve({ statusCode: 200, data: new Uint8Array(), header: {} });
  request.mockReturnValue({ done: empty, abort() {} });
  await page.back();
  // Back leads to the tab that the search was made on, so the second search is one for pictures
  // again.
  expect(all(".van-tab--active")[0]?.textContent).toBe("Picture playback");
  await page.search();
  expect([page.toast(), page.has("-lang-noData")]).toEqual([undefined, true]);
});

test("a late list of an earlier search, of this vehicle or another, isn't mixed into the new one", async () => {
  const page = await openSearch();
  page.platform.onRequest = (name) => name !== "10010" || new Promise((done) => setTimeout(done, 3000));
  const [own, other] = page.platform.vehicles;
  // The other vehicle comes first, then the own one with a single channel. Neither list has
  // arrived when the next search begins, so three answers are under way in the end.
  for (const vehicle of [other, own]) {
    useOnlineCarStore().deviceData = { ...vehicle };
    await page.choose("-video-btn-chn", vehicle === own ? "Channel 1" : "All channels");
    await page.search();
    if (vehicle === other) await page.back();
  }
  await page.back();
  await page.tap("-video-btn-quickTime-5");
  await page.search();
  await page.pass(10_000);
  // The last search is for yesterday only. A row from one of the earlier lists would show up as a
  // second date or raise the count above 16.
  const times = all("[id*=-lang-startTime-]").map(({ textContent }) => textContent?.match(/2025-\S+/)?.[0]);
  expect([new Set(times), page.rows()]).toEqual([new Set(["2025-09-09"]), 16]);
});

test("an earlier search that finds nothing doesn't end the wait for the new one", async () => {
  const page = await openSearch();
  page.platform.onRequest = (name) => name !== "10010" || new Promise((done) => setTimeout(done, 3000));
  await page.choose("-video-btn-storageType", "Backup storage");
  await page.search();
  await page.back();
  await page.choose("-video-btn-storageType", "All storage");
  await page.search();
  // The first answer is due 3 s after its search. Choosing the storage takes 1 s of that, so by
  // now the empty list has come, while the second search is only about 2.6 s old and must still
  // show that it is loading.
  await page.pass(2500);
  expect([page.has("-lang-noData"), page.toast()]).toEqual([false, "Loading..."]);
  await page.pass(1000);
  expect(page.rows()).toBe(40);
});

test.each(["the back control", "a stop that fails", "the phone's back key"])("playback ends with %s", async (way) => {
  const page = await openSearch();
  await page.search();
  await page.tap("-btn-play-7");
  await page.pass();
  page.showPictures();
  await page.pass();
  // One connection, one stream and no message left: playback is really running, so that the zeros
  // at the end mean something.
  expect([page.openPeers(), page.streams().length, page.toast()]).toEqual([1, 1, undefined]);
  await page.tap("-btn-pause");
  expect([page.has("pause-overlay"), (page.find("play") as HTMLVideoElement).muted]).toEqual([true, true]);

  // The call succeeds for the page but never reaches the platform. The stream therefore stays
  // there, which the last count allows for, while the page's own connection has to close all the
  // same.
  if (way === "a stop that fails") vi.spyOn(mediaApi, "controlPlayBackDeviceVideo").mockResolvedValue({});
  if (way === "the phone's back key") page.host.goBackOnePage?.();
  else await page.tap("-btn-revert-video");
  await page.pass(100);
  await page.pass(100);
  expect([page.openPeers(), page.streams().length]).toEqual([0, Number(way === "a stop that fails")]);
  // Back in the list, the row that was played is marked, and no transform is left on the body.
  expect([all(".marked").map(({ id }) => id), document.body.style.transform]).toEqual([["data7"], ""]);
});

test.each(["the page's arrow", "the phone's back key"])(
  "a lost network holds up nobody in a recording, but the application waits for its stop, with %s",
  async (way) => {
    const page = await openSearch();
    const isClosed = () => page.posted.some(({ code }) => code === 70013);
    await page.search();
    await page.tap("-btn-play-7");
    await page.pass();
    // Every stop now reports that it couldn't be sent, as with a lost network, until the mock is
    // restored.
    const stop = vi.spyOn(mediaApi, "controlPlayBackDeviceVideo").mockResolvedValue({ isUnsent: true } as never);
    await page.tap("-btn-revert-video");
    await page.pass(100);
    // The list is back although the stream still runs: the user isn't kept waiting for the stop.
    expect([page.rows(), page.streams().length]).toEqual([40, 1]);
    await page.back();
    await page.pass(100);
    if (way === "the page's arrow") await page.back();
    else expect(page.host.goBackOnePage?.()).toBe(true);
    // Time enough to close the application, which must not happen while the stop is outstanding.
    // After mockRestore the stop gets through, and then the message 70013 follows.
    await page.pass(1500);
    expect(isClosed()).toBe(false);
    stop.mockRestore();
    await page.pass(1500);
    expect([isClosed(), page.streams()]).toEqual([true, []]);
  },
);

test("a recording that has ended shows the Play sign, which plays it again", async () => {
  const page = await openSearch();
  await page.search();
  await page.tap("-btn-play-7");
  await page.pass();
  // The number of decoded frames stays at 7 from here on, which is how a recording that has come
  // to its end looks to the page.
  page.server.stats.set("v", { type: "inbound-rtp", kind: "video", framesDecoded: 7 });
  page.showPictures();
  await page.tap("-btn-pause");
  // Paused for 15 s without a new frame, the recording must not be taken for ended. Only the 10 s
  // without frames after Play count, and they turn the sign.
  await page.pass(15_000);
  await page.tap("-btn-pause");
  const sign = () => page.find("-btn-pause").getAttribute("aria-label");
  expect(sign()).toBe("Stop video");
  await page.pass(10_000);
  expect(sign()).toBe("Start video");
  await page.tap("-btn-pause");
  await page.pass();
  // Two starts, yet one stream and one connection: playing again asks the platform anew and leaves
  // nothing of the first round behind.
  const starts = page.asked.filter((name) => name.startsWith("StartPlayBack"));
  expect([sign(), starts.length, page.streams().length, page.openPeers()]).toEqual(["Stop video", 2, 1, 1]);
});

test("a recording that may not begin with its sound begins without, and has it after Pause and Play", async () => {
  const page = await openSearch();
  await page.search();
  await page.tap("-btn-play-7");
  await page.pass();
  const video = page.find("play") as HTMLVideoElement;
  const begun = vi.fn();
  // Behaves like a browser that forbids sound without a user's gesture. begun counts only the
  // calls that get past this, so a refused attempt doesn't show in it.
  vi.spyOn(video, "play").mockImplementation(async () => {
    if (!video.muted) throw new DOMException("", "NotAllowedError");
    begun();
  });
  video.dispatchEvent(new Event("loadedmetadata"));
  await page.pass();
  expect([begun.mock.calls.length, video.muted]).toEqual([1, true]);
  // The names only label the two taps on the same button: the first pauses, and the second plays,
  // now by the user's own hand and with sound.
  for (const _ of ["Pause", "Play"]) await page.tap("-btn-pause");
  expect(video.muted).toBe(false);
});

test("a recording goes on after another application was in front, unless the user has paused it", async () => {
  const page = await openSearch();
  await page.search();
  await page.tap("-btn-play-7");
  await page.pass();
  page.showPictures();
  const play = vi.spyOn(page.find("play") as HTMLVideoElement, "play");
  // The spy keeps counting over both rounds. The first round brings the one call, then the tap
  // pauses, and in the second round the count has to stay at one.
  for (const _ of ["playing", "paused"]) {
    document.dispatchEvent(new Event("visibilitychange"));
    await page.pass(500);
    expect(play).toHaveBeenCalledOnce();
    await page.tap("-btn-pause");
  }
});

test("a recording that the recorder doesn't give is told at once, and once", async () => {
  const page = await openSearch();
  await page.search();
  // Goes offline only after the search, so the list is there but the recording can't be had.
  page.vehicle.online = false;
  await page.tap("-btn-play-0");
  await page.pass();
  expect(page.toast()).toBe("The video could not be loaded");
  await page.pass(3000);
  // Looks every second beyond the 15 s after which a silent recording is given up, since that
  // limit must not report the same failure a second time.
  for (let second = 3; second < 18; second++) {
    await page.pass(1000);
    expect(page.toast()).toBeUndefined();
  }
});

test("a recording that never comes is given up after 15 s, and Back works all the time", async () => {
  const page = await openSearch();
  await page.search();
  // False leaves a request without any answer, so nothing but the page's own limit can end the
  // wait.
  page.platform.onRequest = (name) => !name.startsWith("StartPlayBack");
  await page.tap("-btn-play-0");
  await page.pass(15_000);
  expect(page.toast()).toBe("The video could not be loaded");
  await page.tap("-btn-revert-video");
  expect(page.router.currentRoute.value.path).toBe("/videoReplay/playList");
});

test("a recording is stopped when its page is left, and again if the platform answers later", async () => {
  const page = await openSearch();
  const stops = () => page.asked.filter((name) => name === "ControlPlayBackDeviceVideo").length;
  await page.search();
  // The start is answered 900 ms late, well after the page has been left.
  page.platform.onRequest = (name) => !name.startsWith("StartPlayBack") || new Promise((done) => setTimeout(done, 900));
  await page.tap("-btn-play-0");
  await page.pass();
  page.host.goBackOnePage?.();
  await page.pass(100);
  // The stop goes out on leaving, without waiting for the answer to the start.
  expect([page.streams(), stops()]).toEqual([[], 1]);
  // The same camera of another vehicle.
  useOnlineCarStore().deviceId = page.platform.vehicles[1]?.deviceId ?? "";
  await page.tap("-btn-play-0");
  await page.pass(850);
  // By now the late answer to the first start has come and brought a second stop. One stream has
  // to be running after it, so that stop must not take the new vehicle's playback along.
  expect([page.streams().length, stops()]).toEqual([1, 2]);
});

test("a recording that is left while it waits for the stop of the one before it is never asked for", async () => {
  const page = await openSearch();
  await page.search();
  // The name matches both starts and stops, so the first round's stop is still unanswered when the
  // second round wants to play.
  page.platform.onRequest = (name) => !name.includes("PlayBack") || new Promise((done) => setTimeout(done, 3000));
  for (let round = 0; round < 2; round++) {
    await page.tap("-btn-play-0");
    await page.pass();
    page.host.goBackOnePage?.();
    await page.pass(100);
  }
  await page.pass(10_000);
  // One start for two rounds: the second was given up while it waited in line, and must not be
  // sent once the stop is answered.
  expect([page.asked.filter((name) => name.startsWith("StartPlayBack")).length, page.streams()]).toEqual([1, []]);
});

test.each([true, false])("a recorder's picture gets two looks and one upload (online: %s)", async (online) => {
  const page = await openSearch("image");
  await page.search();
  page.vehicle.online = online;
  // Marks where the list of requests stood, so that only those caused by the tap are compared.
  const before = page.asked.length;
  await page.tap("-btn-play-0");
  await page.pass();
  // A look for the picture, an upload from the recorder, and another look. The order and the
  // number are the same when the vehicle is offline; only the outcome differs.
  expect(page.asked.slice(before).filter((name) => /Download/.test(name))).toEqual([
    "PreviewDownloadPicture",
    "StartDownloadDeviceMediaFileV2",
    "PreviewDownloadPictureV2",
  ]);
  expect(page.find("imagePlay").getAttribute("src")?.startsWith("blob:")).toBe(online);
  expect(page.toast()).toBe(online ? undefined : "The picture could not be downloaded. Load it again.");
});

test("the picture server is asked day by day under its own account", async () => {
  const page = await openSearch("image");
  await page.choose("-image-btn-position", "Server");
  await page.choose("-image-btn-imageFtpChn", "Channel 3");
  // On the server the form offers no start time, and names the picture server instead.
  expect([page.has("-image-btn-startTime"), page.text("-image-btn-server")]).toEqual([
    false,
    expect.stringContaining("archive"),
  ]);
  await page.search();
  expect([page.rows(), page.has("-btn-download-0"), page.text("-lang-io-2")]).toEqual([
    3,
    false,
    expect.stringMatching(/IO ?3/),
  ]);
  await page.tap("-btn-play-2");
  await page.pass();
  // A server's picture is shown from a data URL, where a recorder's has a blob URL.
  expect(page.find("imagePlay").getAttribute("src")).toMatch(/^data:image\/jpeg;base64,\/9j/);
});

/**
 * Opens the download dialog of the first row and confirms it. prepare runs between the two, where
 * a test can still change the form or upset the platform. polls counts the questions about
 * progress so far.
 */
async function startDownload(prepare?: (page: Awaited<ReturnType<typeof openSearch>>) => unknown) {
  const page = await openSearch();
  await page.search();
  await page.tap("-btn-download-0");
  await prepare?.(page);
  await page.tap("-PlayOption-btn-confirm");
  return { ...page, polls: () => page.asked.filter((name) => name.endsWith("getDownloadStatus")).length };
}

test("a download is polled until the file is there, which the shell is given once", async () => {
  const created = vi.spyOn(mediaApi, "createDownloadTask");
  const page = await startDownload(({ choose }) => choose("-btn-avType", "Audio"));
  // The start of the listed file, in seconds where Date counts milliseconds.
  const startTime = new Date(2025, 8, 10, 7, 12, 40).getTime() / 1000;
  expect(created.mock.calls[0]?.[0]).toMatchObject({
    startTime,
    channels: [1],
    downloadType: 1,
    downloadFileFormat: 3,
  });
  await page.pass(5000);
  expect(page.text("-dialog")).toMatch(/mp3.*uploading.*62%.*KB.*Cancel upload/);
  await page.pass(60_000);
  const handed = page.posted.filter(({ code }) => code === 70010);
  // Three polls although more than a minute has passed: asking ends once the file is there, and
  // the address is handed to the shell a single time.
  expect([page.polls(), handed]).toEqual([
    3,
    [{ code: 70010, body: { url: expect.stringContaining(":8337/api/v1/media/DownloadFile?taskId=") } }],
  ]);
  // From here the shell reports its own download through the host's callback. The text has to
  // follow each report, even from a failure on to a success.
  for (const [code, progress, text] of [
    [200, "40", "40%"],
    [500, "", "download failed"],
    [200, "100", "in the album"],
  ] as const) {
    page.host.callJSResult_networkDownload?.(code, "", progress);
    await page.pass();
    expect(page.text("-dialog")).toContain(text);
  }
  await page.tap("-btn-closeDialog");
  await page.tap("-btn-download-1");
  // The next dialog starts from mp4 again, so the audio chosen for the file before isn't carried
  // over.
  expect(page.text("-btn-fileType")).toMatch(/mp4$/);
});

test("in another site's page the browser downloads the file itself", async () => {
  // Keeps the click from navigating. The mock's contexts are the links that were clicked, which
  // shows the address without a real download.
  const click = vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(() => {});
  const page = await startDownload();
  const downloadingMediaInfos = [{ taskId: "7", downloadResult: 0 }];
  vi.spyOn(mediaApi, "getDownloadStatus").mockResolvedValue({ data: { data: { downloadingMediaInfos } } });
  // Set after the upload has begun but before the file is reported as there, when it decides
  // between the browser and the shell.
  useOnlineUserStore().appType = "h5";
  await page.pass(15_000);
  expect(click.mock.contexts).toMatchObject([{ href: expect.stringContaining("DownloadFile?taskId=7"), target: "" }]);
  expect(page.posted.filter(({ code }) => code === 70010)).toEqual([]);
});

test("a failed upload ends the polling and says why", async () => {
  const page = await startDownload(({ vehicle }) => Object.assign(vehicle, { online: false }));
  expect(page.toast()).toBe("Timed out without a connection");
  await page.pass(60_000);
  // The first poll already brings the failure, and the minute after it adds no other.
  expect([page.polls(), page.text("-btn-closeDialog")]).toEqual([1, "Close"]);
});

test("an upload that the platform refuses has failed", async () => {
  vi.spyOn(mediaApi, "createDownloadTask").mockResolvedValue({ data: { code: 1102 } });
  const page = await startDownload();
  // Without an accepted task there is nothing to ask about, so no poll is made, and the dialog
  // offers to close rather than to cancel.
  expect([page.polls(), page.text("-dialog")]).toEqual([0, expect.stringMatching(/download failed.*Close/)]);
});

test("an upload that is cancelled before it has its id is stopped all the same", async () => {
  const page = await startDownload(({ platform }) => {
    // Holds back the answer with the task's id for a second, so the cancelling tap comes before
    // it.
    platform.onRequest = (name) =>
      !name.endsWith("createDownloadTask") || new Promise((done) => setTimeout(done, 1000));
  });
  await page.tap("-btn-closeDialog");
  await page.pass(60_000);
  // The stop needs the id, so it can only follow the late answer; that it was asked at all shows
  // that the cancelling was remembered.
  expect(page.asked).toContain("api/v1/media/stopDownloadTask");
  expect(page.posted.filter(({ code }) => code === 70010)).toEqual([]);
});

test("a cancelled upload isn't downloaded, also when the platform goes on with it", async () => {
  // The platform never hears of the stop and finishes the file, so only the page itself can keep
  // it from the shell.
  vi.spyOn(mediaApi, "stopDownloadTask").mockResolvedValue({});
  const page = await startDownload();
  await page.pass(5000);
  await page.tap("-btn-closeDialog");
  await page.pass(60_000);
  expect(page.posted.filter(({ code }) => code === 70010)).toEqual([]);
});

test("a video on the server is downloaded by a link, which is also copied", async () => {
  const page = await openSearch();
  await page.choose("-video-btn-position", "Server");
  await page.search();
  expect(sessionStorage.getItem("ftpVideoListParam")).not.toContain("alarmType");
  const click = vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(() => {});
  await page.tap("-btn-download-0");
  await page.tap("-btn-browser");
  const { sessionId } = useOnlineUserStore().httpUserInfo;
  const url = `http://127.0.0.1:8337/DownloadFtpFile?userName=manager&sessionId=${sessionId}&fileName=CH1-25-09-10-07-12-40.mp4&dirPath=%2Frecordings%2F013930500000`;
  // The link opens in a new window, with the folder's slashes encoded so that they stay inside
  // their parameter.
  expect([click.mock.contexts, page.toast()]).toMatchObject([[{ href: url, target: "_blank" }], "Link copied"]);
});

test("sizes", () => {
  // A unit is 1024 of the one below: 1023 stays in bytes, 1536 is 1.5 KB, and 1024 times 1024 is 1
  // MB, without trailing zeros.
  expect([0, 1023, 1536, 1_048_576].map((bytes) => formatFileSize(bytes))).toEqual([
    "0 Bytes",
    "1023 Bytes",
    "1.5 KB",
    "1 MB",
  ]);
});

test("the embedded playback shows the channels that got an address, in their order", async () => {
  const rtc = fakeRtc();
  // Of the four channels asked for, 2 comes back without an address and 4 not at all, so two
  // players are expected. 3 stands before 1 to show that the page sorts them.
  const videos = [{ channel: 3, playUrl: "http://m/3" }, { channel: 1, playUrl: "http://m/1" }, { channel: 2 }];
  const playback = vi.spyOn(mediaApi, "playback").mockResolvedValue({ data: { code: 200, data: { videos } } });
  // All of these come as text. The call below has to carry numbers, and the channels as a list in
  // the order given.
  const start = {
    pageTypeName: "playBack",
    ip: "m",
    port: "8365",
    token: "T",
    nChnList: "3,1,2,4",
    startTime: "5",
    endTime: "9",
  };
  const page = await openOnlinePage("/business", { start, init: false });
  expect(playback.mock.calls).toMatchObject([[{ channels: [3, 1, 2, 4], startTime: 5, endTime: 9, serverType: 3 }]]);
  expect(useOnlineUserStore()).toMatchObject({ token: "T", serverList: [{ serverIp: "m", serverPort: 8365 }] });
  // Character 9 of an offer's address is the channel: in the address for channel 3 the nine
  // characters before it are the same as for channel 1.
  expect([all("video").map(({ id }) => id), rtc.server.offers.map((url) => url[9])]).toEqual([
    ["play1", "play3"],
    ["1", "3"],
  ]);
  // Without a picture, and without a stream's name for the fallback.
  await page.pass(4000);
  expect([page.text("-lang-noVideoData-1"), all("video"), rtc.openPeers()]).toEqual(["No video data", [], 0]);
});
