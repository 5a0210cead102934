import { settings } from "../../edition/settings.ts";
import { plainKeys } from "../../storage/storage.ts";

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

/** The servers that were used on this phone, with this one among them. */
export function recordServer({ ip, port }: Server): Server[] {
  const servers = plainKeys.list<Server>("ipLocal");
  if (!ip || !port || servers.some((server) => server.ip === ip && server.port === port)) return servers;
  servers.push({ ip, port });
  plainKeys.set("ipLocal", servers);
  return servers;
}
