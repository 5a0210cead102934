/*
 * Checks the companion from both sides: the browser modules, or bare sockets, play the page, and
 * small local servers play the recorder or a fleet platform. Each test awaits `startCompanion`
 * before it uses a module from `phone/browser`, as these need a running companion to talk to.
 * `send` and `openSocket` go round those modules where a test needs headers or messages that they
 * wouldn't produce. The helpers hand their servers and sockets to `onTestFinished`, so these are
 * closed even when an expectation fails.
 */
import { spawnSync } from "node:child_process";
import { once } from "node:events";
import { createReadStream, existsSync, mkdirSync, readdirSync, statSync, writeFileSync } from "node:fs";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import { type AddressInfo, connect, createServer as createTcpServer, type Socket } from "node:net";
import { dirname, join } from "node:path";
import { text } from "node:stream/consumers";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { expect, onTestFinished, test, vi } from "vitest";
import { WebSocket, WebSocketServer } from "ws";
import { startCompanion, until } from "../../test/companion.ts";
import { openCompanion } from "../phone/browser/companionLink.ts";
import { createFiles } from "../phone/browser/files.ts";
import { createNetwork } from "../phone/browser/network.ts";
import { createZanthe } from "../phone/browser/zanthe.ts";
import { packFrame } from "../protocol/recorder/frame.ts";
import { Files } from "./files.ts";

// V8 puts `gc` only into contexts that are created after the flag is set, hence the new context on
// the next line.
setFlagsFromString("--expose-gc");
const collectGarbage: () => void = runInNewContext("gc");

/** The status of a bare request; "fetch" sets some headers itself. */
async function send(origin: string, path: string, headers: Record<string, string>): Promise<number> {
  const { port } = new URL(origin);
  // Connects to the loopback address whatever the Host header says, so a test can claim any host.
  const socket = connect(Number(port), "127.0.0.1");
  const lines = Object.entries({ Connection: "close", ...headers }).map(([name, value]) => `${name}: ${value}`);
  // The two empty strings at the end yield the blank line that closes the head of the request.
  socket.write([`GET ${path} HTTP/1.1`, ...lines, "", ""].join("\r\n"));
  // `text` waits until the server closes the connection, which is why "Connection: close" is the
  // default. A reply without a status line gives NaN, which equals no expected status.
  return Number(/^HTTP\/1.1 (\d+)/.exec(await text(socket))?.[1]);
}

// Sends each set of headers to the page itself, to a file and, where a refusal is expected, to the
// socket.
test("only pages that the companion served may use it", async () => {
  const { origin, page } = await startCompanion();
  const host = origin.replace("http://", "");
  const own = { Host: host, Origin: origin, Cookie: page.cookie };
  const upgrade = { Connection: "Upgrade", Upgrade: "websocket", "Sec-WebSocket-Version": "13" };
  const socket = { ...upgrade, "Sec-WebSocket-Key": "dGhlIHNhbXBsZSBub25jZQ==" };
  // The second number is for everything but the page. There 404 means that the request was let in,
  // as no file "none" exists, while 403 means that it was turned away.
  const cases: [headers: Record<string, string>, page: number, others: number][] = [
    [own, 200, 404],
    [{ Host: host, Cookie: page.cookie }, 200, 404],
    [{ Host: host }, 200, 403],
    [{ ...own, Cookie: `${page.cookie}x` }, 200, 403],
    [{ ...own, Origin: "http://localhost:1" }, 403, 403],
    [{ ...own, Origin: "null" }, 403, 403],
    [{ ...own, Host: "pages.example", Origin: "http://pages.example" }, 403, 403],
  ];
  for (const [headers, pageStatus, status] of cases) {
    expect(await send(origin, "/", headers)).toBe(pageStatus);
    expect(await send(origin, "/companion/files/none", headers)).toBe(status);
    // An upgrade that succeeds would leave the connection open and `send` waiting for its end, so
    // only the refused cases are tried.
    if (status === 403) expect(await send(origin, "/companion", { ...headers, ...socket })).toBe(403);
  }
  // Read as an address relative to the server, "//%" would name a host "%", which URL parsers
  // reject; the page has to come all the same.
  expect(await send(origin, "//%", own)).toBe(200);
});

test("no reply of the companion can be loaded by a page on another port", async () => {
  await startCompanion();
  // What is written under "_doc/" is served under "/companion/files/", without that prefix.
  await createFiles().write("_doc/a.js", Uint8Array.of(65));
  const { headers } = await fetch("/companion/files/a.js");
  expect(headers.get("cross-origin-resource-policy")).toBe("same-origin");
  expect(headers.get("x-content-type-options")).toBe("nosniff");
});

// `pipe` doesn't pass on a read stream's error, and an error event that nobody listens to would
// end the process. The second request shows that the companion outlives it.
test("a page whose file has vanished fails alone", async () => {
  await startCompanion((request, response) => {
    if (request.url === "/") response.end();
    else createReadStream("no such file").pipe(response);
  });
  await expect(fetch("/old.js")).rejects.toThrow();
  expect((await fetch("/")).ok).toBe(true);
});

/** A socket as a page opens it. */
async function openSocket(address: string, { cookie }: { cookie: string }) {
  const socket = new WebSocket(address.replace("http", "ws"), { headers: { cookie } });
  onTestFinished(() => socket.terminate());
  await once(socket, "open");
  return socket;
}

// In turn: broken JSON, JSON that is no object, an id of the wrong type, and a binary message
// where text is expected.
test.each(["{", "null", '{"id":{},"name":"getAddress"}', Uint8Array.of(1)])(
  "the message %s closes its socket",
  async (message) => {
    const { origin, page } = await startCompanion();
    const socket = await openSocket(`${origin}/companion`, page);
    socket.send(message);
    // 1007 is the WebSocket code for a message whose content doesn't fit; the close event gives
    // the code first.
    expect((await once(socket, "close"))[0]).toBe(1007);
  },
);

test("files stay inside their folder, whatever their path says", async () => {
  const { folder, origin, page } = await startCompanion();
  const files = createFiles();
  const content = Uint8Array.of(1, 2, 3);
  expect(await files.write("_doc/MDVR/file/тест 1.ini", content)).toBe("_doc/MDVR/file/тест 1.ini");
  expect(await files.read("_doc/MDVR/file/тест 1.ini")).toEqual(content);
  await expect(files.read("_doc/none")).rejects.toHaveProperty("errMsg");

  // Ways out of the folder on one system or another: backslashes, encoded slashes, an empty part,
  // a drive letter, and names of dots or with a leading dot. None is refused; each must lead to
  // some file inside.
  const outside = ["_doc/..\\..\\out", "_doc/..%2F..%2Fout", "_doc//out", "_doc/C:\\out", "_doc/...", "_doc/.profile"];
  for (const path of outside) {
    await files.write(path, content);
    // Read back at once through the same odd path, so writing and reading must turn it into the
    // same name.
    expect(await files.read(path)).toEqual(content);
  }
  // The folder's parent holds nothing but the folder itself, so no path has led a level up.
  expect(readdirSync(dirname(folder))).toEqual(["files"]);
  // Nobody else's either: parameter files hold passwords. Windows has no such modes.
  if (process.platform !== "win32")
    expect([folder, join(folder, "out")].map((path) => statSync(path).mode & 0o77)).toEqual([0, 0]);
  expect(readdirSync(folder).some((name) => name.startsWith("."))).toBe(false);
  // Goes through `send` because `fetch` would resolve the ".." parts before anything is sent.
  expect(await send(origin, "/companion/files/../../../etc/hostname", { Host: "localhost", Cookie: page.cookie })).toBe(
    404,
  );
});

/** Another server, as a fleet platform is one. */
async function startServer(answer: (request: IncomingMessage, response: ServerResponse) => void) {
  // Port 0 lets the system pick a free one, which is read from the server's address below.
  const server = createServer(answer).listen(0, "127.0.0.1");
  await once(server, "listening");
  onTestFinished(() => {
    // `close` alone waits for open requests, and several tests leave some unanswered on purpose.
    server.closeAllConnections();
    server.close();
  });
  return { server, url: `http://127.0.0.1:${(server.address() as AddressInfo).port}` };
}

test("requests reach other servers and bring back all that these say", async () => {
  await startCompanion();
  const network = createNetwork(openCompanion(5));
  let ask = () => {};
  // The executor runs at once, so `ask` is the real resolver before the server can get a request.
  const asked = new Promise<void>((resolve) => {
    ask = resolve;
  });
  const { url } = await startServer(async (request, response) => {
    if (request.url === "/silent") return ask();
    const { method, headers } = request;
    // 601 is no standard status and must still come through unchanged. The word has five letters,
    // so the header's value is "5".
    response.writeHead(601, { "x-token": "новый".length, "Content-Disposition": 'attachment; filename="../a b.txt"' });
    response.end(
      JSON.stringify({ method, type: headers["content-type"], token: headers["x-token"], body: await text(request) }),
    );
  });

  const sent = network.request({ url, method: "POST", data: { a: "б" }, header: { "X-Token": "t" } });
  // The reply has no content type, yet its JSON arrives parsed. The request's object was sent as
  // JSON, and its Cyrillic letter survived both ways.
  expect(await sent.done).toEqual({
    statusCode: 601,
    header: expect.objectContaining({ "x-token": "5" }),
    data: { method: "POST", type: "application/json", token: "t", body: '{"a":"б"}' },
  });
  // With `reply: "bytes"` the same kind of answer stays raw, so the test decodes it itself; byte
  // 65 comes back as "A".
  const bytes = await network.request({ url, method: "POST", data: Uint8Array.of(65), reply: "bytes" }).done;
  expect(JSON.parse(new TextDecoder().decode(bytes.data as Uint8Array)).body).toBe("A");

  const filePath = await createFiles().write("_doc/photo.jpg", Uint8Array.of(66));
  const uploaded = await network.upload({ url, filePath, name: "image", formData: { seq: "1" } });
  const { body, type } = uploaded.data as Record<string, string>;
  expect(type).toMatch(/^multipart\/form-data; boundary=/);
  // The form's fields come before the file, and the file is named by the last part of its path.
  // The flag "s" lets the dots run across line breaks.
  expect(body).toMatch(/name="seq"\r\n\r\n1\r\n.*name="image"; filename="photo.jpg".*\r\n\r\nB\r\n/s);

  const late = network.request({ url: `${url}/silent`, timeout: 300 });
  // Waits until the server has the request, so the collection below meets one that is under way.
  // If it has already failed, the race ends too, and the expectation below judges the reason.
  await Promise.race([asked, late.done.catch(() => {})]);
  collectGarbage(); // which a limit must outlast
  await expect(late.done).rejects.toHaveProperty("errMsg", "request:fail timeout");
  const aborted = network.request({ url: `${url}/silent` });
  aborted.abort();
  await expect(aborted.done).rejects.toEqual({ errMsg: "request:fail abort" });
  await expect(network.request({ url: "file:///etc/hostname" }).done).rejects.toHaveProperty("errMsg");
});

test("forty requests that hang hold up no other, nor does a large body that is on its way", async () => {
  await startCompanion();
  const network = createNetwork(openCompanion(5));
  const asked: string[] = [];
  let left = 0;
  const { url } = await startServer(({ url = "" }, response) => {
    asked.push(url);
    if (url === "/hang") response.once("close", () => left++);
    else response.end("1");
  });
  const hanging = Array.from({ length: 40 }, () => network.request({ url: `${url}/hang` }));
  // A browser opens only a handful of HTTP/1.1 connections to one host at a time; here all forty
  // must arrive while none is answered.
  await until(() => asked.length === 40);
  // 8 MiB, deliberately not awaited yet, so that the search runs beside it.
  const photo = network.request({ url: `${url}/photo`, method: "POST", data: new Uint8Array(8 << 20) });
  expect((await network.request({ url: `${url}/search` }).done).data).toBe(1);
  expect((await photo.done).data).toBe(1);
  for (const { done, abort } of hanging) {
    abort();
    await expect(done).rejects.toEqual({ errMsg: "request:fail abort" });
  }
  // An abort must also reach the other server, which sees each of the forty connections close.
  await until(() => left === 40);
});

// Speaks the socket's own protocol, because the page has to leave right after its message.
test("the last request of a page that goes is still sent, and other pages can wait for its answer", async () => {
  const { origin, page } = await startCompanion();
  const { server, url } = await startServer(() => {});
  // Listens before anything is sent, or the event could pass unnoticed.
  const asked = once(server, "request");
  const socket = await openSocket(`${origin}/companion`, page);
  const closed = once(socket, "close");
  const options = { url: `${url}/stop`, method: "GET", header: {}, timeout: 60_000 };
  socket.send(JSON.stringify({ id: 1, name: "request", options }));
  socket.close();
  const [, response] = await asked;
  // From here the page that asked is gone, and only the companion still knows of the request.
  await closed;
  const network = createNetwork(openCompanion(5));
  let hasEnded: boolean | undefined;
  const ended = network.requestsTo("/stop").then((were) => {
    hasEnded = were;
  });
  // A path without an open request answers false straight away. That `/stop`, asked earlier, is
  // still undecided then shows that it truly waits for the server.
  expect(await network.requestsTo("/start")).toBe(false);
  expect(hasEnded).toBeUndefined();
  response.end();
  await ended;
  expect(hasEnded).toBe(true);
});

test("a request fails with its companion and isn't sent again; a new companion takes the next one", async () => {
  const { start, stop } = await startCompanion();
  const link = openCompanion(5);
  const network = createNetwork(link);
  const asked: string[] = [];
  const { url } = await startServer(({ url = "" }, response) => {
    asked.push(url);
    if (url !== "/cut") response.end("1");
  });
  const post = (path: string) => network.request({ url: url + path, method: "POST", data: {} }).done;
  // The failure is caught here and not at the expectation, since it may come during `stop`, when
  // nobody awaits it.
  const cut = post("/cut").catch((failure) => failure);
  await until(() => asked.length === 1);
  await stop();
  expect(await cut).toHaveProperty("errMsg");
  // With no companion the request fails instead of being queued.
  await expect(post("/away")).rejects.toHaveProperty("errMsg");
  await start();
  // Resolves once the link has found the new companion, so the next request doesn't meet the gap.
  await link.ask("getAddress");
  expect((await post("/next")).data).toBe(1);
  // The list proves two things: "/cut" was not repeated after the restart, and "/away" was not
  // delivered late.
  expect(asked).toEqual(["/cut", "/next"]);
});

test("a failed request tells whether the other side may know of it", async () => {
  await startCompanion();
  const network = createNetwork(openCompanion(5));
  // The body has to be drained by `resume`, or "end" would never come. Then the connection breaks
  // without a reply.
  const { url } = await startServer((request, response) => void request.resume().once("end", () => response.destroy()));
  const fails = (to: string) => network.request({ url: to, method: "POST", data: {} }).done.catch((failure) => failure);
  // The first server had the whole request and may have acted on it; at the second address the
  // connection is refused, so nothing can have been sent.
  expect([await fails(url), await fails("http://127.0.0.1:1/")]).toMatchObject([
    { isUnsent: false },
    { isUnsent: true },
  ]);
});

test("an upload may take as long as its bytes leave", async () => {
  await startCompanion();
  const network = createNetwork(openCompanion(5));
  /** Either half is more than the system takes in advance. */
  const half = 12 << 20;
  // The server answers nothing by itself; the test reads the request by hand to set the pace of
  // the upload.
  const { server, url } = await startServer(() => {});
  const filePath = await createFiles().write("_doc/photo.jpg", new Uint8Array(2 * half));
  // Only the two timer functions are faked. `setImmediate` and the network go on in real time,
  // which the loop below needs.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const reply = network.upload({ url, filePath, name: "image" });
  const [request, response] = (await once(server, "request")) as [IncomingMessage, ServerResponse];
  // 50 s pass before and 50 s after half of the file is read. A limit of, say, 60 s counted from
  // the start would strike, one counted from the last progress would not.
  vi.advanceTimersByTime(50_000);
  for (let received = 0; received < half; ) {
    // `read` gives null while nothing has arrived; the turn of the event loop after it lets more
    // bytes in.
    received += request.read()?.length ?? 0;
    await new Promise(setImmediate);
  }
  vi.advanceTimersByTime(50_000);
  await text(request);
  response.end("done");
  expect((await reply).data).toBe("done");
});

test("a redirect takes the session to no other origin", async () => {
  await startCompanion();
  const network = createNetwork(openCompanion(5));
  const answer = async (request: IncomingMessage, response: ServerResponse) => {
    // "/307?/" gives status 307 and location "/". A path without a number doesn't match and is
    // answered with what the server received.
    const [, status, location = ""] = /^\/(\d+)\?(.*)/.exec(request.url ?? "") ?? [];
    if (status) response.writeHead(Number(status), { location }).end();
    else response.end(`${request.method} ${request.headers["x-token"]} ${await text(request)}`.trim());
  };
  // Two ports on one host are two origins.
  const [own, other] = [await startServer(answer), await startServer(answer)];
  const post = async (path: string) => {
    const request = { url: own.url + path, method: "POST", data: { a: 1 }, header: { "X-Token": "t" } } as const;
    const { statusCode, data } = await network.request(request).done;
    return data || statusCode;
  };
  // Within one origin a 307 repeats method, token and body.
  expect(await post("/307?/")).toBe('POST t {"a":1}');
  // A 302 turns the POST into a GET without a body, and the token stays behind.
  expect(await post(`/302?${other.url}`)).toBe("GET undefined");
  // A 307 would have to carry the body to the other origin, so it isn't followed and its own
  // status is the result.
  expect(await post(`/307?${other.url}`)).toBe(307);
});

test("a download is saved under a name of its own", async () => {
  await startCompanion();
  const network = createNetwork(openCompanion(5));
  const { url } = await startServer((request, response) => {
    if (request.url === "/") response.setHeader("Content-Disposition", 'attachment; filename="../../a b.txt"');
    if (request.url === "/dots") response.setHeader("Content-Disposition", "attachment; filename=..");
    // The connection ends before the body is complete, which has to count as a failure and not as
    // a short file.
    if (request.url === "/cut") return void response.write("te", () => response.socket?.end());
    response.writeHead(request.url === "/none" ? 404 : 200).end("text");
  });
  // Two dots are no usable name, so "file" takes their place.
  expect((await network.download({ url: `${url}/dots` })).tempFilePath).toBe("_doc/download/file");
  // The folders in the header's name are dropped, and the second download gets a number instead of
  // replacing the first.
  const names = ["_doc/download/a b.txt", "_doc/download/a b (2).txt"];
  for (const tempFilePath of names) {
    expect(await network.download({ url })).toEqual({ statusCode: 200, tempFilePath });
    expect(await createFiles().read(tempFilePath)).toEqual(new TextEncoder().encode("text"));
  }
  // Without a header the last part of the address is the name. The bare "%" before it makes the
  // address impossible to decode as a whole.
  expect((await network.download({ url: `${url}/100%/a%20b.mp4` })).tempFilePath).toBe("_doc/download/a%20b.mp4");
  expect(await network.download({ url: `${url}/none` })).toEqual({ statusCode: 404, tempFilePath: "" });
  await expect(network.download({ url: `${url}/cut` })).rejects.toHaveProperty("errMsg");
  await expect(network.download({ url: "http://127.0.0.1:1/" })).rejects.toHaveProperty("errMsg");
});

test("a download from a server that falls silent ends after half a minute", async () => {
  const { folder } = await startCompanion();
  const network = createNetwork(openCompanion(5));
  const { url } = await startServer((_, response) => void response.write("te"));
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const failure = network.download({ url }).catch((reason) => reason);
  // The clock may move only once the download is under way.
  await until(() => existsSync(join(folder, "download")));
  vi.advanceTimersByTime(30_000);
  expect(await failure).toEqual({ errMsg: "downloadFile:fail timeout" });
  // Windows lists a removed file until it is closed.
  await until(() => readdirSync(join(folder, "download")).length === 0);
});

test("downloads with one name don't mix, and their name is read and cut as the folder needs it", async () => {
  const { files, folder } = await startCompanion();
  const network = createNetwork(openCompanion(5));
  const long = "видео".repeat(60);
  const { url } = await startServer(({ url = "" }, response) => {
    // Header values travel as single bytes, so the UTF-8 bytes are written as Latin-1 characters
    // and the companion has to read them back as UTF-8.
    const name = Buffer.from(`${long}.mp4`).toString("latin1");
    response.setHeader("Content-Disposition", `attachment; filename="${name}"`);
    // The body comes in two pieces with a pause between, so the thirty downloads overlap. If two
    // shared a file, "/7/7" would not come back whole.
    response.write(url);
    setImmediate(() => response.end(url));
  });
  const paths = Array.from({ length: 30 }, (_, index) => `/${index}`);
  const saved = await Promise.all(paths.map((path) => network.download({ url: url + path })));
  const contents = saved.map(async ({ tempFilePath }) => String(Buffer.from((await files.read(tempFilePath)) ?? [])));
  expect(await Promise.all(contents)).toEqual(paths.map((path) => path + path));
  // The name has 300 letters, 600 bytes in UTF-8, while common file systems allow about 255. It is
  // cut to 100 letters and keeps its ending.
  expect(readdirSync(join(folder, "download"))).toContain(`${long.slice(0, 100)}.mp4`);
});

test("what an ended process was writing goes, what another one writes stays", async () => {
  const { folder } = await startCompanion();
  // `spawnSync` returns after the process has ended, so this id belongs to none that runs.
  const { pid: ended } = spawnSync(process.execPath, ["--version"]);
  const names = [ended, process.pid, process.ppid].map((id) => `a.mp4.${id}-1.part`).concat("a.part");
  mkdirSync(join(folder, "download"), { recursive: true });
  for (const name of names) writeFileSync(join(folder, "download", name), "");
  // Creating the object does the cleaning. A file with this process's own id goes too, since the
  // new object has written nothing yet; the parent's file and the one without an id stay.
  new Files(folder);
  expect(readdirSync(join(folder, "download"))).toEqual(names.slice(2));
});

test("a socket to another server opens, speaks and closes as that server does", async () => {
  await startCompanion();
  const network = createNetwork(openCompanion(5));
  const { server, url } = await startServer(() => {});
  const sockets = new WebSocketServer({ server });
  sockets.on("connection", (socket) => {
    socket.on("message", (message: Buffer, isBinary) => {
      // An empty message makes the server drop the connection without a closing handshake; any
      // other is echoed once and then the socket is closed properly.
      if (!message.length) return socket.terminate();
      socket.send(message, { binary: isBinary });
      socket.close();
    });
  });
  const socket = network.socket(url.replace("http", "ws"));
  const events: unknown[] = [];
  socket.on("open", () => socket.send(Uint8Array.of(1, 2)));
  socket.on("message", (bytes) => events.push(bytes));
  await new Promise<void>((resolve) => socket.on("close", resolve));
  expect(events).toEqual([Uint8Array.of(1, 2)]);

  const cut = network.socket(url.replace("http", "ws"));
  cut.on("open", () => cut.send(new Uint8Array()));
  // A connection that breaks off reports an error, as does one that never came about.
  expect(await new Promise((resolve) => cut.on("error", resolve))).toHaveProperty("errMsg");

  const unreachable = network.socket("ws://127.0.0.1:1/");
  expect(await new Promise((resolve) => unreachable.on("error", resolve))).toHaveProperty("errMsg");
});

test("a page finds its companion again after a new start, and its link to the recorder too", async () => {
  const first = await startCompanion();
  const zanthe = createZanthe(openCompanion(5));
  const codes: number[] = [];
  // The callback stays in use after the first answer: it hears 0 when connected, 601 when the link
  // is lost, and 0 again later.
  zanthe.clientConnect({ ip: "192.168.161.1", port: 8640 }, ({ code }) => codes.push(code));
  await until(() => codes.length === 1);
  // Kept now, because `page` shows the new companion's cookie after the restart.
  const cookie = first.page.cookie;

  await first.stop();
  await until(() => codes.includes(601));
  const names: string[] = [];
  // Asked while no companion runs. Unlike a network request, this call waits and is answered after
  // the restart.
  zanthe.getWifi(({ wifiName }) => names.push(wifiName));
  await first.start();
  await until(() => names.length === 1);
  await until(() => codes.at(-1) === 0);
  expect(codes).toEqual([0, 601, 0]);
  expect(names[0]).not.toBe("");
  expect(first.page.cookie).not.toBe(cookie);
});

// The three sources differ only in how `write` passes on a frame; `done` is called when the frame
// has been taken.
test.each(["recorder", "platform", "reply"])("a %s is held back while its page doesn't read", async (source) => {
  const { origin, page: served } = await startCompanion();
  const frame = packFrame(1, new Uint8Array(32_000));
  // 3,000 frames of 32,000 bytes make about 96 MB, far more than the buffers on the way should
  // take.
  const COUNT = 3000;
  let page: WebSocket;
  let write: (done: () => void) => void;
  if (source === "recorder") {
    const server = createTcpServer().listen(0, "127.0.0.1");
    onTestFinished(() => void server.close());
    page = await openSocket(`${origin}/companion`, served);
    const options = { ip: "127.0.0.1", port: (server.address() as AddressInfo).port };
    page.send(JSON.stringify({ id: 1, name: "clientConnect", options }));
    const [link] = (await once(server, "connection")) as [Socket];
    write = (done) => link.write(frame, done);
  } else if (source === "reply") {
    const { server, url } = await startServer(() => {});
    page = await openSocket(`${origin}/companion`, served);
    // The long timeout keeps the request from ending while its reply is held back.
    const options = { url, method: "GET", header: {}, timeout: 600_000 };
    page.send(JSON.stringify({ id: 1, name: "request", options }));
    const [, response] = (await once(server, "request")) as [IncomingMessage, ServerResponse];
    write = (done) => response.write(frame, done);
  } else {
    const { server, url } = await startServer(() => {});
    const connected = once(new WebSocketServer({ server }), "connection");
    // The other server's address travels encoded in the query of the companion's socket address.
    page = await openSocket(`${origin}/companion/socket?${encodeURIComponent(url.replace("http", "ws"))}`, served);
    const [socket] = (await connected) as [WebSocket];
    write = (done) => socket.send(frame, done);
  }
  let [sent, received] = [0, 0];
  // The page stops reading, so what is sent now piles up on the way to it.
  page.pause();
  page.on("message", (message: Buffer) => {
    received += message.length;
  });
  // The next frame is written only after the last was taken, so `sent` stands still once the
  // companion stops reading.
  const flood = () => write(() => ++sent < COUNT && setImmediate(flood));
  flood();
  // Ends when 2,000 turns of the event loop have brought no further frame.
  for (let before = -1; sent > before; ) {
    before = sent;
    for (let turn = 0; turn < 2000; turn++) await new Promise(setImmediate);
  }
  // Had the companion read on and kept everything in memory, all 3,000 would have been taken.
  expect(sent).toBeLessThan(COUNT);
  page.resume();
  // Held back doesn't mean lost: once the page reads again the flood goes on to its end, and at
  // least as many bytes as the frames hold arrive.
  await until(() => received >= COUNT * frame.length);
});
