import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { build, preview } from "vite";

/** Builds the stage, a page with nothing but the player, into a temporary folder and serves it. */
export async function serveStage() {
  const outDir = await mkdtemp(join(tmpdir(), "stage-"));
  const options = {
    configFile: false,
    root: "test/video",
    logLevel: "warn",
    build: { outDir, emptyOutDir: true },
  } as const;
  await build(options);
  const server = await preview({ ...options, preview: { host: "127.0.0.1", port: 0 } });
  return {
    url: server.resolvedUrls?.local[0] as string,
    async close() {
      await server.close();
      await rm(outDir, { recursive: true });
    },
  };
}
