/*
 * Turns the named operations of a page into calls on the recorder session, raw sockets, relay,
 * downloads and Wi-Fi lookups. An operation's handler gets its options, a reply bound to its id,
 * and the id itself for parts that go on reporting by themselves. Binary messages skip the
 * handlers and go straight to the relay. Closing stops the Wi-Fi timer, the downloads, the session
 * and the raw sockets.
 */
import { setMaxListeners } from "node:events";
import type { BinaryEvent, Operation, OperationName, Options, Result } from "../protocol/companion.ts";
import { LINK_PORT, WIFI_IP } from "../protocol/recorder/address.ts";
import type { Files } from "./files.ts";
import { RawTcp } from "./rawTcp.ts";
import { type Page, RecorderSession } from "./recorderSession.ts";
import { Relay, requestsTo } from "./relay.ts";
import { openInBrowser } from "./systemBrowser.ts";
import { downloadFile } from "./webDownload.ts";
import { readNetworkName, readOwnNetwork } from "./wifi.ts";

export interface Settings {
  /** What stands behind the address that every recorder has in its own network. */
  recorder: { host: string; port: number };
  files: Files;
  /** The devices that a Bluetooth scan finds, joined by commas. */
  bluetooth: string;
  /** Before the first try to reach a lost recorder, in ms; each later one waits twice as long. */
  retryDelay?: number;
}

type Handlers = {
  [Name in OperationName]: (options: Options<Name>, reply: (result: Result<Name>) => void, id: number) => unknown;
};

const WIFI_INTERVAL = 2000;

/** Everything that one page asked for; all but its requests ends with the page. */
export function openDeviceSide(page: Page, { recorder, files, bluetooth, retryDelay }: Settings) {
  const session = new RecorderSession(page, files, retryDelay);
  const raw = new RawTcp(page);
  const relay = new Relay(page);
  const ended = new AbortController();
  setMaxListeners(0, ended.signal); // each download is one
  let wifiMonitor: NodeJS.Timeout | undefined;

  // Replaces the recorder's fixed address by the configured one, and leaves a different ip or port
  // as it is. Number() is there because options are parsed JSON whose types nobody has checked: a
  // port sent as text must match too.
  const find = ({ ip, port }: { ip: string; port: number }) =>
    ip === WIFI_IP && Number(port) === LINK_PORT ? recorder : { host: ip, port };

  /** A recorder on this computer is there without any network. */
  const isHere = /^(localhost|127\.|::1)/.test(recorder.host);
  // An empty network name becomes "LAN" when the recorder's host is a loopback address, and stays
  // empty otherwise.
  const readWifi = async () => ({ wifiName: (await readNetworkName()) || (isHere ? "LAN" : "") });

  const handlers: Handlers = {
    clientConnect: (address, _, id) => session.connect(id, find(address)),
    clientSend: (command) => session.send(command),
    clientClose: () => session.close(),
    getWifi: async (_, reply) => reply(await readWifi()),
    // The first look just remembers the name, and later ones reply when it differs from the one
    // before: A, A, B, B gives a single reply, with B. A new start clears the old timer, so two
    // monitors never run side by side.
    startWifiMonitor(_, reply) {
      let last: string | undefined;
      const look = async () => {
        const wifi = await readWifi();
        if (last !== undefined && wifi.wifiName !== last) reply(wifi);
        last = wifi.wifiName;
      };
      clearInterval(wifiMonitor);
      wifiMonitor = setInterval(look, WIFI_INTERVAL);
      return look();
    },
    stopWifiMonitor: () => clearInterval(wifiMonitor),
    getAddress: (_, reply) => reply({ address: session.addresses?.own ?? "" }),
    request: async (request, reply, id) => reply(await relay.send(id, request)),
    // Goes by the operation's own id, so an abort has to carry the id under which its request was
    // sent.
    abort: (_, __, id) => relay.abort(id),
    requestsTo: async ({ service }, reply) => reply(await requestsTo(service)),
    ownNetwork: async (_, reply) => reply(await readOwnNetwork()),
    serverCreate: (options, _, id) => session.openLive(id, options),
    serverClose: () => session.closeLive(),
    dowloadVideoFile: (request, _, id) => session.openRecording(id, request),
    dowloadVideoClose: () => session.closeRecording(),
    startBluetooth: (_, reply) => reply({ body: bluetooth }),
    openUrlInBrower: async ({ url }, reply) => reply({ code: (await openInBrowser(url)) ? 200 : 400 }),
    download: ({ url }, reply) => downloadFile(url, files, ended.signal, reply),
    rawConnect: (address, _, id) => raw.connect(id, find(address)),
    // While the session has no addresses this passes undefined, and bind then falls back to the
    // ends of the raw client.
    rawBind: ({ port }, _, id) => raw.bind(id, port, session.addresses),
    rawDisconnect: () => raw.disconnect(),
    rawUnbind: () => raw.unbind(),
  };

  return {
    // A name without a handler fails inside the try as well, since calling undefined throws; it is
    // logged and the page's socket stays open.
    async operate({ id, name, options }: Operation) {
      const handler = handlers[name] as (...args: unknown[]) => unknown;
      try {
        await handler(options, (result: unknown) => page.event(id, result), id);
      } catch (error) {
        console.error(`${name}: ${(error as Error).message}`);
      }
    },
    take: ({ id, bytes }: BinaryEvent) => relay.take(id, bytes),
    close() {
      clearInterval(wifiMonitor);
      ended.abort();
      session.close();
      raw.close();
    },
  };
}
