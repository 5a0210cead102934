import { useAppStore } from "../../edition/appStore.ts";
import { settings } from "../../edition/settings.ts";
import { plainKeys, session } from "../../storage/storage.ts";

export interface Server {
  /** As the pages show it. */
  ip: string;
  port: string;
}

/** The default platform server is shown by its name; a login uses its address. */
export const toShown = (address: string) =>
  address && address === settings.platformAddress ? settings.platformName || address : address;
export const toAddress = (shown: string) =>
  shown && shown === settings.platformName ? settings.platformAddress : shown;

/** The same for every form of a server's address. */
export const nameOf = ({ ip, port }: Server) => `${toAddress(ip).replace(/^https?:\/\//, "")}:${port}`;

/** Whether a server was used on this phone or comes with this build. */
export function isKnownServer(server: Server): boolean {
  const { ip = "", port = "" } = { ...useAppStore().window.customAppInfo.account, ...settings.samplePlatform };
  const last = session.read<Server>("httpInfo");
  const used = [...plainKeys.list<Server>("ipLocal"), ...session.list<Server>("httpInfoList"), ...(last ? [last] : [])];
  return [...settings.serverList, ...[...used, { ip, port }].map(nameOf)].includes(nameOf(server));
}

/** The servers that were used on this phone, with this one among them. */
export function recordServer({ ip, port }: Server): Server[] {
  const servers = plainKeys.list<Server>("ipLocal");
  if (!ip || !port || servers.some((server) => server.ip === ip && server.port === port)) return servers;
  servers.push({ ip, port });
  plainKeys.set("ipLocal", servers);
  return servers;
}
