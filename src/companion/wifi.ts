/*
 * Asks command-line tools of the operating system for the Wi-Fi name and the default gateway. A
 * table for each question gives the platform's command and a pattern whose first group is the
 * answer; askSystem runs the command and turns a failure into an empty string. The name is kept
 * between calls, while the gateway is asked for anew each time.
 */
import { execFile } from "node:child_process";
import { networkInterfaces } from "node:os";
import { promisify } from "node:util";

type Questions = Partial<Record<NodeJS.Platform, [command: string, args: string[], answer: RegExp]>>;

/**
 * With "-e no" nmcli leaves colons in a name unescaped. On macOS only blanks may precede SSID, so
 * a BSSID line can't match.
 */
const forName: Questions = {
  linux: ["nmcli", ["-t", "-e", "no", "-f", "ACTIVE,SSID", "device", "wifi", "list", "--rescan", "no"], /^yes:(.+)$/m],
  darwin: ["ipconfig", ["getsummary", "en0"], /^\s*SSID : (?!<redacted>)(.+)$/m],
  win32: ["netsh", ["wlan", "show", "interfaces"], /^\s*SSID\s*: (.+?)\s*$/m],
};
const forGateway: Questions = {
  linux: ["ip", ["-4", "route", "show", "default"], /via ([\d.]+)/],
  darwin: ["route", ["-n", "get", "default"], /gateway: ([\d.]+)/],
  win32: ["route", ["print", "-4", "0.0.0.0"], /0\.0\.0\.0\s+0\.0\.0\.0\s+([\d.]+)/],
};
/** Pages ask every second; the system's answer is slow. */
const KEPT_FOR = 5000;
/**
 * Holds the promise, not its text, so calls that come while the command still runs share one
 * process.
 */
let kept = { name: Promise.resolve(""), at: Number.NEGATIVE_INFINITY };

/** The name of the network that this computer is in; "LAN" when the system doesn't tell it, empty without a network. */
export async function readNetworkName(): Promise<string> {
  const isUp = Object.values(networkInterfaces()).some((addresses) => addresses?.some(({ internal }) => !internal));
  if (!isUp) return "";
  if (performance.now() - kept.at > KEPT_FOR) kept = { name: askSystem(forName), at: performance.now() };
  return (await kept.name) || "LAN";
}

export async function readOwnNetwork() {
  const addresses = Object.values(networkInterfaces())
    .flatMap((ofInterface = []) => ofInterface)
    .filter(({ internal, family }) => !internal && family === "IPv4")
    .map(({ address }) => address);
  return { addresses, gateway: await askSystem(forGateway) };
}

async function askSystem(questions: Questions): Promise<string> {
  const question = questions[process.platform];
  if (!question) return "";
  const [command, args, wanted] = question;
  // A missing command, an error exit and the timeout all reject, and all end as empty output.
  const answer = await promisify(execFile)(command, args, { timeout: 1000 }).catch(() => ({ stdout: "" }));
  return wanted.exec(answer.stdout)?.[1] ?? "";
}
