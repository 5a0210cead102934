import { gzipSync } from "node:zlib";

/** Runs in a page: the addresses of the scripts that it has loaded. */
export const scripts = () =>
  performance
    .getEntriesByType("resource")
    .map(({ name }) => name)
    .filter((name) => name.endsWith(".js"));

/** In KB, gzipped. */
export async function weigh(addresses: string[]): Promise<number> {
  const files = await Promise.all(addresses.map(async (address) => (await fetch(address)).arrayBuffer()));
  return Math.round(files.reduce((sum, file) => sum + gzipSync(file).length, 0) / 1000);
}
