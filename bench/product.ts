import { fork } from "node:child_process";
import { once } from "node:events";
import { fileURLToPath } from "node:url";

/** Starts the built product with the sample recorder on a free port. */
export async function startProduct(settings: Record<string, string> = {}): Promise<{ url: string; stop(): void }> {
  const server = fork(fileURLToPath(new URL("./start.js", import.meta.url)), {
    env: { ...process.env, PORT: "0", RECORDER: "", ...settings },
    silent: true,
  });
  const stop = () => {
    process.off("exit", stop);
    server.kill();
  };
  process.on("exit", stop);
  let said = "";
  while (!said.includes("Open http")) said += await once(server.stdout ?? server, "data");
  return { url: /http\S+/.exec(said)?.[0] ?? "", stop };
}
