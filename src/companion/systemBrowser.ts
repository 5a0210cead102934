import { spawn } from "node:child_process";
import { once } from "node:events";
import { webAddress } from "./relay.ts";

const openers: Partial<Record<NodeJS.Platform, [command: string, ...args: string[]]>> = {
  darwin: ["open"],
  // "start" would read the address as a command line.
  win32: ["rundll32", "url.dll,FileProtocolHandler"],
};

/** Whether the system took the address. */
export async function openInBrowser(url: string): Promise<boolean> {
  try {
    const [command, ...args] = openers[process.platform] ?? ["xdg-open"];
    const opener = spawn(command, [...args, webAddress(url, "http").href], { stdio: "ignore", detached: true });
    await once(opener, "spawn");
    opener.unref();
    return true;
  } catch {
    return false;
  }
}
