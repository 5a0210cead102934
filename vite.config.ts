import { VantResolver } from "@vant/auto-import-resolver";
import vue from "@vitejs/plugin-vue";
import components from "unplugin-vue-components/vite";
import type { Plugin } from "vite";
import { defineConfig } from "vitest/config";
import { hasLoopbackAddresses } from "./test/product.ts";

/** Runs the companion and the samples inside the development server too. */
const companion: Plugin = {
  name: "companion",
  apply: (_, { command, isPreview }) => command === "serve" && !isPreview && !process.env.VITEST,
  async configureServer(server) {
    if (!server.httpServer) return;
    const { attach } = (await server.ssrLoadModule("/src/start.ts")) as typeof import("./src/start.ts");
    console.log((await attach(server.httpServer)).platform);
  },
};

/** Vant's icon font is inside its CSS; the copy that the CSS also names on another host is never wanted. */
const localIcons: Plugin = {
  name: "local-icons",
  enforce: "pre",
  transform: {
    filter: { id: /vant\/es\/icon\/index\.css/ },
    handler: (css) => css.replace(/,url\(\/\/[^)]*\) format\("woff"\)/, ""),
  },
};

/** The code of the components that few pages have: it comes with those pages. */
const rareVant =
  /vant[\\/](popperjs|es[\\/](popover|image-preview|swipe-cell|rate|tree-select|sidebar|grid|collapse|stepper|slider|date-picker|time-picker)(-item)?[\\/][\w-]+\.mjs)/;

/** Tests that open a recorder's video take a loopback address each. Where there is but one, browser tests take turns. */
const takesTurns = !(await hasLoopbackAddresses());

/**
 * How long a test may take, and how long it waits for one condition, in ms. This only ends a test that hangs: on the
 * busiest machine the others take a small part of it.
 */
const patience = (whole: number, wait: number) => ({
  testTimeout: whole,
  hookTimeout: whole,
  expect: { poll: { timeout: wait } },
  provide: { patience: wait },
});

export default defineConfig(({ mode, command }) => ({
  plugins: [
    vue(),
    // <van-field> in a template imports that component and its CSS, which Node can't load in unit tests.
    components({ dts: false, dirs: [], resolvers: [VantResolver({ importStyle: !process.env.VITEST })] }),
    companion,
    localIcons,
  ],
  builder: {}, // makes "vite build" build both environments
  build: { license: { fileName: "licenses.md" } }, // of the libraries that are built in
  environments: {
    client: {
      build: {
        outDir: "dist/client",
        rolldownOptions: {
          input: {
            shell: "index.html",
            tool: "tool.html",
            online: "online.html",
            ...(mode === "bench" && { streams: "bench/streams.html", video: "test/video/index.html" }),
          },
          output: {
            codeSplitting: {
              groups: [
                { name: "vue", test: /node_modules[\\/]@?vue/ },
                // Its components apart are 50 small files, which take longer to fetch than all of them together.
                { name: "vant", test: (id) => /node_modules[\\/]@?vant/.test(id) && !rareVant.test(id) },
              ],
            },
          },
        },
      },
    },
    ssr: {
      // dist/server needs no node_modules. Servers and Vitest take them as they are: they would transform all of them.
      resolve: { noExternal: command === "build" ? true : [] },
      build: {
        outDir: "dist/server",
        rolldownOptions: {
          input: { start: "src/start.ts", ...(mode === "bench" && { bench: "bench/main.ts" }) },
          external: ["playwright-core"],
        },
      },
    },
  },
  test: {
    silent: "passed-only",
    maxWorkers: "100%",
    server: { deps: { inline: [/vant\/es\/[\w-]+\/style/] } }, // style modules import CSS
    projects: [
      {
        extends: true,
        test: {
          name: "unit",
          include: ["{src,bench}/**/*.test.ts"],
          // A fresh context for each file, at half the cost of a fresh process.
          pool: "vmForks",
          setupFiles: ["test/leftTimers.ts", "test/clock.ts", "test/patience.ts"],
          ...patience(120_000, 60_000),
        },
      },
      {
        extends: true,
        test: {
          name: "browser",
          include: ["src/**/*.e2e.ts", "test/**/*.e2e.ts"],
          isolate: false, // their state is in the browser, and Playwright takes seconds to load
          // Vitest wants a group of its own for what runs with another number of workers.
          ...(takesTurns && { fileParallelism: false, sequence: { groupOrder: 1 } }),
          globalSetup: "test/setup.ts",
          setupFiles: "test/patience.ts",
          ...patience(900_000, 120_000),
        },
      },
    ],
  },
}));
