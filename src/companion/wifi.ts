import { execFile } from "node:child_process";
import { networkInterfaces } from "node:os";
import { promisify } from "node:util";

const questions: Partial<Record<NodeJS.Platform, [command: string, args: string[], name: RegExp]>> = {
  linux: ["nmcli", ["-t", "-e", "no", "-f", "ACTIVE,SSID", "device", "wifi", "list", "--rescan", "no"], /^yes:(.+)$/m],
  darwin: ["ipconfig", ["getsummary", "en0"], /^\s*SSID : (?!<redacted>)(.+)$/m],
  win32: ["netsh", ["wlan", "show", "interfaces"], /^\s*SSID\s*: (.+?)\s*$/m],
};
/** Pages ask every second; the system's answer is slow. */
const KEPT_FOR = 5000;
let kept = { name: Promise.resolve(""), at: Number.NEGATIVE_INFINITY };

/** The name of the network that this computer is in; "LAN" when the system doesn't tell it, empty without a network. */
export async function readNetworkName(): Promise<string> {
  const isUp = Object.values(networkInterfaces()).some((addresses) => addresses?.some(({ internal }) => !internal));
  if (!isUp) return "";
  if (performance.now() - kept.at > KEPT_FOR) kept = { name: askSystem(), at: performance.now() };
  return (await kept.name) || "LAN";
}

async function askSystem(): Promise<string> {
  const question = questions[process.platform];
  if (!question) return "";
  const [command, args, name] = question;
  const answer = await promisify(execFile)(command, args, { timeout: 1000 }).catch(() => ({ stdout: "" }));
  return name.exec(answer.stdout)?.[1] ?? "";
}
