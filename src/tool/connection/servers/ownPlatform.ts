import { getQueryString } from "../../startQuery.ts";

const { VITE_PLATFORM_NAME: name, VITE_PLATFORM_ADDRESS: address } = import.meta.env;

/**
 * Whether an entry of the recorder's server list is the platform through which the tool reaches the recorder. Editing
 * it would cut that link. The recorder connects to a port of its own, which follows from the port of the tool.
 */
export function getDisabledStatus(entryAddress: string, entryPort: string): boolean {
  const [host, port] = (getQueryString("url") ?? "").split(":");
  if (!host || !port) return false;
  const isDefault = name && (host === address || host === `www.${name}`);
  const recorderPort = port.replace("337", "339").replace(/^6339$/, "8339");
  return entryAddress === (isDefault ? name : host) && entryPort === recorderPort;
}
