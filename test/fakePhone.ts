/*
 * Stands in for the phone behind the application by installing an object that keeps its whole
 * state in one plain record. Calls from the application write to that record or read their answers
 * from it at the moment of the call, so a test can change an answer at any time after the setup.
 * Plug-ins and sockets have fakes of their own, which note what was called and let the test play
 * the other side through `emit`.
 */
import { type Dialogs, type PageHandlers, type Phone, type PhoneSocket, setPhone } from "../src/phone/phone.ts";

/**
 * Taken from the phone's own signatures, so a change there shows up here as a type error.
 */
type Modal = Parameters<Dialogs["modal"]>[0];
type Request = Parameters<Phone["network"]["request"]>[0];
type LaunchHandlers = Parameters<Phone["pages"]["onApp"]>[0];

/**
 * A phone for tests, in use from this call on. It records what the application does with it, and a test sets what the
 * user, the network and the recorder answer.
 */
export function useFakePhone() {
  // The test gets these same maps, so it can fill them beforehand or look into them later.
  // Clearing empties them in place and keeps that link.
  const stored = new Map<string, string>();
  const secrets = new Map<string, string>();
  // `mobile` is a plain value that reads as given; other names read from the plug-in turn into
  // recorded operations.
  const zanthe = fakePlugin<Phone["zanthe"]>({ mobile: true });
  const rawTcp = fakePlugin<Phone["rawTcp"]>({});

  const fake = {
    /** Navigation in order: "navigateTo /pages/log/index", "navigateBack 1". */
    moves: [] as string[],
    app: {} as LaunchHandlers,
    /** The handlers of the page and of its components. */
    page: {} as PageHandlers,
    title: "",
    tabs: [] as { text?: string; iconPath?: string; selectedIconPath?: string }[],
    orientation: "",

    toasts: [] as string[],
    loading: false,
    modals: [] as Modal[],
    /** What the user answers to a modal; a promise keeps it open. */
    modalAnswer: true as boolean | Promise<boolean>,
    sheets: [] as string[][],
    sheetChoice: 0,

    stored,
    secrets,
    storageFull: false,
    ownWindow: "own",
    /** The windows that are open besides. */
    windows: [] as string[],

    locale: "en",
    scan: { result: "", scanType: "QR_CODE", charSet: "utf-8", path: "" },
    /** What the code reader finds in a stored picture. */
    codeInPicture: null as string | null,
    location: { latitude: 0, longitude: 0 },
    wifiSettingsOpened: 0,
    cacheSize: 0,
    vibrations: [] as number[],

    images: [{ path: "_doc/picture.jpg", size: 3 }],
    saved: [] as string[],
    files: new Map<string, Uint8Array>(),

    requests: [] as Request[],
    /** Answers a request or an upload; an exception is a failure. */
    respond: (_request: { url: string; data?: unknown }): unknown => ({}),
    statusCode: 200,
    ownNetwork: { addresses: [] as string[], gateway: "" },
    sockets: [] as ReturnType<typeof fakeSocket>[],

    zanthe,
    rawTcp,
  };

  // Being async, it turns an exception in `respond` into a rejected promise. The status is read
  // only after the answer has arrived, so `respond` may still set `statusCode` for its own
  // request.
  const reply = async (request: { url: string; data?: unknown }) => ({
    data: await fake.respond(request),
    statusCode: fake.statusCode,
    header: {},
  });
  const move = (name: string) => (target: string | number) => {
    fake.moves.push(`${name} ${target}`);
  };

  const phone: Phone = {
    pages: {
      navigateTo: move("navigateTo"),
      redirectTo: move("redirectTo"),
      reLaunch: move("reLaunch"),
      switchTab: move("switchTab"),
      // Without an argument it goes back one page, which is recorded as "navigateBack 1".
      navigateBack: (delta = 1) => move("navigateBack")(delta),
      // Handlers are merged by name: a later registration adds to the earlier ones and replaces
      // those of the same name.
      onApp: (handlers) => Object.assign(fake.app, handlers),
      onPage: (handlers) => Object.assign(fake.page, handlers),
      h5Qrcode: (scan) => fake.page.h5Qrcode?.(scan),
      setTitle: (text) => {
        fake.title = text;
      },
      setTabItem: ({ index, ...item }) => {
        // Keeps what earlier calls set: a text for tab 1 followed by an icon for tab 1 leaves both
        // in `tabs[1]`.
        fake.tabs[index] = { ...fake.tabs[index], ...item };
      },
      setTabStyle: () => {},
      lockOrientation: (orientation) => {
        fake.orientation = orientation;
      },
      preload: () => {},
    },
    dialogs: {
      toast: ({ title }) => fake.toasts.push(title),
      showLoading: () => {
        fake.loading = true;
      },
      hideLoading: () => {
        fake.loading = false;
      },
      modal: async (modal) => {
        fake.modals.push(modal);
        // The modal is recorded before the answer is awaited, so a test can see it while a pending
        // promise holds it open.
        return fake.modalAnswer;
      },
      actionSheet: async (items) => {
        fake.sheets.push(items);
        return fake.sheetChoice;
      },
    },
    store: {
      get: (key) => stored.get(key) ?? "",
      set: (key, value) => {
        // Thrown before the map is touched, so the old value survives a full storage. Removing and
        // clearing still work then.
        if (fake.storageFull) throw { errMsg: "storage is full" };
        stored.set(key, value);
      },
      remove: (key) => stored.delete(key),
      // Empties the secrets too, not just the ordinary entries.
      clear: async () => {
        stored.clear();
        secrets.clear();
      },
      secret: {
        get: async (key) => secrets.get(key) ?? "",
        set: async (key, value) => {
          if (fake.storageFull) throw { errMsg: "storage is full" };
          secrets.set(key, value);
        },
        remove: async (key) => {
          secrets.delete(key);
        },
      },
    },
    windows: {
      get own() {
        return fake.ownWindow;
      },
      isOpen: async (name) => fake.windows.includes(name),
    },
    device: {
      systemInfo: () => ({ platform: "android", statusBarHeight: 24 }),
      getLocale: () => fake.locale,
      setLocale: (code) => {
        fake.locale = code;
      },
      // `push` returns the new length, which is at least 1, so this records the duration and
      // reports true.
      vibrate: (ms) => fake.vibrations.push(ms) > 0,
      getLocation: async () => fake.location,
      scanCamera: async () => fake.scan,
      // A null `codeInPicture` means that no code is found; an empty string still counts as a
      // result. The other fields come from `scan`, with the path replaced by the one asked for.
      readCode: async (path) =>
        fake.codeInPicture === null ? null : { ...fake.scan, result: fake.codeInPicture, path },
      openWifiSettings: () => {
        fake.wifiSettingsOpened++;
      },
      cacheSize: async () => fake.cacheSize,
      clearCache: async () => {
        fake.cacheSize = 0;
      },
    },
    pictures: {
      chooseImage: async () => ({ tempFilePaths: fake.images.map(({ path }) => path), tempFiles: fake.images }),
      canShow: async () => true,
      preview: () => {},
      saveToAlbum: async (path) => {
        fake.saved.push(path);
      },
    },
    files: {
      read: async (path) => {
        const bytes = fake.files.get(path);
        if (!bytes) throw { errMsg: `no file ${path}` };
        return bytes;
      },
      write: async (path, data) => {
        fake.files.set(path, data);
        return path;
      },
      // Shared, offered and album files all land in `saved`, in the order of the calls.
      share: async ({ filePath }) => {
        fake.saved.push(filePath);
      },
      offer: (name) => fake.saved.push(name),
    },
    network: {
      request: (request) => {
        fake.requests.push(request);
        return { done: reply(request), abort: () => {} };
      },
      // Goes through `respond` like a request, with everything but the address as its data, but
      // isn't listed in `requests`.
      upload: ({ url, ...data }) => reply({ url, data }),
      // Doesn't ask `respond`: the address itself serves as the path of the downloaded file.
      download: async ({ url }) => ({ statusCode: fake.statusCode, tempFilePath: url }),
      requestsTo: async () => false,
      ownNetwork: async () => fake.ownNetwork,
      socket: (url) => {
        const socket = fakeSocket(url);
        fake.sockets.push(socket);
        return socket;
      },
    },
    zanthe: zanthe.plugin,
    rawTcp: rawTcp.plugin,
  };
  // From here on the application reaches this phone; a later call of `useFakePhone` installs a
  // fresh one with its own record.
  setPhone(phone);
  return fake;
}

/** Records the calls of a plug-in. `answers` are given at once; `emit` reports to an operation's last callback. */
function fakePlugin<P extends object>(fields: Partial<P>) {
  type Name = keyof P & string;
  const calls: { name: Name; options?: unknown }[] = [];
  const callbacks: { [name: string]: (result: unknown) => void } = {};
  const answers: { [N in Name]?: unknown } = {};
  const operation =
    (name: Name) =>
    (...args: unknown[]) => {
      // The callback is the last function among the arguments and the options are the first
      // argument that isn't one, so either may be left out.
      const callback = args.findLast((arg) => typeof arg === "function") as (result: unknown) => void;
      calls.push({ name, options: args.find((arg) => typeof arg !== "function") });
      // Stored before an immediate answer is given, so `emit` can report again later. A newer call
      // of the same operation with a callback takes its place.
      if (callback) callbacks[name] = callback;
      // Tests for the key, not the value, so an answer of undefined is still delivered. Without a
      // key the operation waits for `emit`.
      if (callback && name in answers) callback(answers[name]);
    };
  return {
    plugin: new Proxy(fields, {
      // Own fields win, even when false; only null or undefined falls through to an operation.
      // Symbols give undefined, since the language itself looks those up.
      get: (own, name) => Reflect.get(own, name) ?? (typeof name === "string" ? operation(name as Name) : undefined),
    }) as P,
    calls,
    answers,
    /** The options of every call of one operation. */
    callsOf: (name: Name) => calls.filter((call) => call.name === name).map(({ options }) => options),
    // Does nothing when the operation hasn't been called with a callback yet.
    emit: (name: Name, result: unknown) => callbacks[name]?.(result),
  };
}

function fakeSocket(url: string) {
  const handlers: { event: string; handler: (value: never) => void }[] = [];
  const socket = {
    url,
    sent: [] as Uint8Array[],
    closed: false,
    send: (bytes: Uint8Array) => {
      socket.sent.push(bytes);
    },
    // Only sets the flag. Handlers of "close" run when the test emits that event.
    close: () => {
      socket.closed = true;
    },
    on: ((event: string, handler: (value: never) => void) => {
      const entry = { event, handler };
      handlers.push(entry);
      return () => handlers.splice(handlers.indexOf(entry), 1);
    }) as PhoneSocket["on"],
    emit: (event: "open" | "message" | "close" | "error", value?: unknown) => {
      // Walks over a copy, because a handler may remove itself while it runs, and the next one
      // would then be skipped.
      for (const entry of [...handlers]) if (entry.event === event) entry.handler(value as never);
    },
  };
  return socket;
}
