// Installs what a fresh clone lacks. Uses Node's own modules only.
import { existsSync, readFileSync } from "node:fs";
import { provideChromium, succeeds } from "./browsers.mjs";

const packages = (lock) => JSON.parse(readFileSync(lock, "utf8")).packages;

function isInstalled() {
  const record = "node_modules/.package-lock.json"; // npm writes it when an install is complete
  if (!existsSync(record)) return false;
  const installed = packages(record);
  return Object.entries(packages("package-lock.json")).every(
    ([path, { version, optional }]) => path === "" || optional || installed[path]?.version === version,
  );
}

const install = "npm ci --no-audit --no-fund";
if (!isInstalled() && !succeeds(install)) {
  console.error(`"${install}" failed: it needs a network. What it said stands above.`);
  process.exit(1);
}

if (process.argv.includes("--browser")) provideChromium();
