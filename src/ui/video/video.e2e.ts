/*
 * Runs the real decoder and renderer in Chromium and compares what they produce with recorded
 * checksums, expected colours and memory figures. One server and one browser serve all tests,
 * while each test opens its own page. The body of a test runs inside that page through
 * `page.evaluate`: it reaches the code through the global `stage`, gets the clips as an argument,
 * and hands back plain data that is checked outside. A wait for pictures is set up before the
 * packets are fed, so that none is missed.
 */
import { type Browser, chromium } from "playwright-core";
import { afterAll, beforeAll, test } from "vitest";
import { launchOptions } from "../../../test/launch.ts";
import { serveStage } from "../../../test/video/serve.ts";
import type { stage as Stage } from "../../../test/video/stage.ts";
import recorded from "../../sample/clips/pictures.json";
import { mainStream, subStream } from "../../sample/recorder/clip.ts";

/**
 * Exists only inside the page; the import above gives just its type.
 */
declare const stage: typeof Stage;

/** H.264 and H.265 as pages get them: hex text. */
const clips = [subStream, mainStream].map(({ payloadType, pictures }) => ({
  type: payloadType,
  packets: pictures.map(({ data, isKey }) => ({ hex: Buffer.from(data).toString("hex"), isKey })),
}));

let server: Awaited<ReturnType<typeof serveStage>>;
let browser: Browser;

beforeAll(async () => {
  server = await serveStage();
  browser = await chromium.launch(launchOptions);
});

/**
 * Each test needs a page of its own: `useVideo` keeps one current player, so two tests in one page
 * would end each other's video.
 */
async function openStage() {
  const page = await browser.newPage();
  await page.goto(server.url, { timeout: 0 });
  return page;
}

afterAll(async () => {
  // Either may be undefined when the setup has failed halfway.
  await browser?.close();
  await server?.close();
});

test.concurrent("every picture of both codecs is the encoder's, and is drawn in its place", {
  timeout: 600_000,
}, async ({ expect }) => {
  const page = await openStage();
  const shown = await page.evaluate(async (clips) => {
    const { video, canvases } = stage.open(2, { width: 320, height: 320 }, 2);
    const checksums: string[][] = [[], []];
    // The callback gives undefined until both slots have their 100 pictures, and the wait goes on
    // until then.
    const all = stage.whenPicture((frame) => {
      checksums[frame.index]?.push(stage.checksum(frame));
      return checksums.every(({ length }) => length === 100) || undefined;
    });
    for (const [slot, { type, packets }] of clips.entries()) {
      for (const { hex } of packets) video.feed(slot, hex, type);
    }
    await all;
    // The last pictures may still wait for the screen.
    for (const _ of [1, 2]) await new Promise(requestAnimationFrame);

    /** What lies near the left edge of a canvas, from top to bottom. */
    const look = (slot: number) => {
      // Asking a canvas again for the same kind of context returns the one that the renderer draws
      // with.
      const gl = canvases[slot]?.getContext("webgl") as WebGLRenderingContext;
      // WebGL counts rows from the bottom, hence 1 - y. The four places lie 16, 80, 192 and 304
      // pixels below the top, so the first and last fall on the bars when the picture is
      // contained.
      return [0.05, 0.25, 0.6, 0.95].map((y) => {
        const [r = 0, g = 0, b = 0, a = 0] = stage.readPixel(gl, 5, 320 * (1 - y));
        // Alpha tells an opaque black bar from a canvas that was cleared to transparent.
        if (r + g + b === 0) return a ? "black" : "clear";
        return b > g ? "sky" : g > r ? "grass" : "other";
      });
    };
    const contained = look(1);
    video.contain(false);
    video.clear(0);
    const next = stage.whenPicture(() => true);
    // The clip's first packet can be decoded without those before it, so it serves again to draw
    // one picture in the new mode.
    video.feed(1, clips[1]?.packets[0]?.hex ?? "", 99);
    await next;
    return { checksums, contained, filled: look(1), cleared: look(0) };
  }, clips);
  expect(shown).toEqual({
    checksums: [recorded["road.h264"], recorded["road.h265"]].map((clip) => clip.map(({ md5 }) => md5)),
    contained: ["black", "sky", "grass", "black"],
    filled: ["sky", "sky", "grass", "grass"],
    cleared: ["clear", "clear", "clear", "clear"],
  });
});

test.concurrent("a picture stays until the next one is drawn, and leaves nothing beside it", async ({ expect }) => {
  const page = await openStage();
  const shown = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 90, height: 90 });
    const renderer = new stage.WebGLPlayer(canvas, { contain: true }, () => {});
    const gl = renderer.getCanvas() as WebGLRenderingContext;
    const look = (x: number, y: number) => {
      const [r, , , a] = stage.readPixel(gl, x, y);
      return r ? "picture" : a ? "black" : "clear";
    };
    // The screen may show the canvas after any call.
    const middle = new Set<string>();
    // Looks at the middle after each call that can change the canvas. The set keeps each look
    // once, in the order of appearance: "picture" alone means that the middle was never blank,
    // "clear picture" that it was blank first.
    for (const name of ["clear", "texImage2D", "drawArrays"] as const) {
      const call = gl[name] as (...values: unknown[]) => void;
      gl[name] = (...values: unknown[]) => {
        call.apply(gl, values);
        middle.add(look(45, 45));
      };
    }
    /** Draws a grey picture: what the middle showed meanwhile, then the left and the lower edge. */
    const draw = (width: number, height: number) => {
      middle.clear();
      const luma = width * height;
      // A picture takes 1.5 bytes a pixel: 64 × 32 gives 2048 of luma and twice 512 of chroma. The
      // value 128 throughout makes it grey.
      renderer.renderFrame(new Uint8Array(luma * 1.5).fill(128), width, height, luma, luma / 4);
      // On the 90 × 90 canvas a 64 × 32 picture becomes 90 × 45, with bars above and below; 32 ×
      // 64 becomes 45 × 90, with bars at the sides. Row 0 is the lowest.
      return [...middle, "|", look(0, 45), look(45, 0)].join(" ");
    };
    // The same shape twice, then the other one and back: where the former picture reached further,
    // the bars must cover it.
    const looks = [draw(64, 32), draw(64, 32), draw(32, 64), draw(64, 32)];
    // This also leaves a transparent clear colour in the context, and the next picture must still
    // get black bars.
    gl.clearColor(0, 0, 0, 0);
    gl.clear(gl.COLOR_BUFFER_BIT);
    looks.push(draw(64, 32));
    // Setting the size of a canvas wipes it, so the next picture starts from a blank one.
    canvas.width = canvas.height = 80;
    looks.push(draw(64, 32));
    renderer.setContain(false);
    looks.push(draw(64, 32));
    renderer.setContain(true);
    return [...looks, draw(32, 64)];
  });
  expect(shown).toEqual([
    "clear picture | picture black",
    "picture | picture black",
    "picture | black picture",
    "picture | picture black",
    // A cleared slot, then a canvas that its new size has wiped.
    "clear picture | picture black",
    "clear picture | picture black",
    // Fill, and contain again.
    "picture | picture picture",
    "picture | black picture",
  ]);
});

test.concurrent("after damaged and missing packets the picture is whole again from the next key frame on", {
  timeout: 600_000,
}, async ({ expect }) => {
  const page = await openStage();
  const result = await page.evaluate(async (clips) => {
    const { video } = stage.open(4, { width: 160, height: 90 }, 4);
    // Limits only the drawing. The waits below count every decoded picture, drawn or not.
    video.cap(5);
    // Each codec takes two slots. `sums` holds the checksums of the intact run, `expected` those
    // that must come again, and `met` how many of these have come so far, in order.
    const slots = [...clips, ...clips].map((clip) => ({
      ...clip,
      sums: [] as number[],
      expected: [] as number[],
      met: 0,
    }));

    const intact = stage.whenPicture((frame) => {
      slots[frame.index]?.sums.push(stage.quickSum(frame));
      return slots.every(({ sums }) => sums.length === 100) || undefined;
    });
    for (const [slot, { type, packets }] of slots.entries()) {
      for (const { hex } of packets) video.feed(slot, hex, type);
    }
    await intact;

    let seed = 1;
    /** Numbers that look random and are the same at every run. */
    const below = (limit: number) => {
      // The product stays below 2 to the power of 53, so the arithmetic is exact and the faults
      // are the same at every run. The first call makes the seed 48271, so a limit of 20 would
      // give 11.
      seed = (seed * 48271) % 2147483647;
      return seed % limit;
    };
    const damage = (hex: string) => {
      // Half of the damaged packets are cut short at a whole byte, possibly to nothing.
      if (below(2)) return hex.slice(0, 2 * below(hex.length / 2));
      // The others get four bytes overwritten, eight hex digits from an even place on. This needs
      // a packet of more than eight bytes, and its length stays the same.
      const at = 2 * below(hex.length / 2 - 8);
      return (
        hex.slice(0, at) +
        below(2 ** 31)
          .toString(16)
          .padStart(8, "0") +
        hex.slice(at + 8)
      );
    };

    let arrived = 0;
    const recovered = stage.whenPicture((frame) => {
      arrived++;
      const slot = slots[frame.index];
      // Only the next expected checksum counts. Pictures from damaged stretches match nothing and
      // are passed over, but a missing or misplaced good one would stop the count and the test
      // would time out.
      if (slot?.expected[slot.met] === stage.quickSum(frame)) slot.met++;
      // The feeding loop below never awaits, so `expected` is complete before the first picture is
      // handled here.
      return slots.every(({ expected, met }) => met === expected.length) || undefined;
    });
    for (let round = 0; round < 30; round++) {
      for (const [slot, { type, packets, sums, expected }] of slots.entries()) {
        let whole = false;
        for (const [place, { hex, isKey }] of packets.entries()) {
          // The last round stays whole, so that there is an end to wait for.
          const fault = round === 29 ? 19 : below(20);
          // Of the 20 values, 0 drops the packet and 1 damages it. From then on nothing is
          // expected until a key frame arrives intact, since the pictures between build on the
          // broken one.
          whole = fault > 1 && (whole || isKey);
          // Packet and picture share their place in the clip, so the intact run tells what this
          // packet must give.
          if (whole) expected.push(sums[place] ?? 0);
          if (fault > 0) video.feed(slot, fault === 1 ? damage(hex) : hex, type);
        }
      }
    }
    await recovered;
    return { arrived, expected: slots.map(({ expected }) => expected.length) };
  }, clips);
  // The 30 rounds hold 12,000 packets, about a tenth of them faulty outside the last round.
  expect(result.arrived).toBeGreaterThan(10_000);
  // The last round alone gives each slot 100, so more than 200 means that earlier rounds recovered
  // too.
  expect(Math.min(...result.expected)).toBeGreaterThan(200);
});

test.concurrent("a lost graphics context comes back with the last picture, and shows the next", async ({ expect }) => {
  const page = await openStage();
  const shown = await page.evaluate(async ([clip]) => {
    const { video, canvases } = stage.open(1, { width: 320, height: 180 });
    const canvas = canvases[0] as HTMLCanvasElement;
    const show = async (place: number) => {
      const next = stage.whenPicture(() => true);
      video.feed(0, clip?.packets[place]?.hex ?? "", clip?.type ?? 0);
      await next;
    };
    await show(0);
    const gl = canvas.getContext("webgl") as WebGLRenderingContext;
    const look = () => [...stage.readPixel(gl, 160, 150)].join();
    // Taken before the loss, because a lost context hands out no extensions.
    const context = gl.getExtension("WEBGL_lose_context");
    const whenContext = (state: string) =>
      new Promise((resolve) => canvas.addEventListener(`webglcontext${state}`, resolve, { once: true }));
    const looks = [look()];
    const lost = whenContext("lost");
    context?.loseContext();
    await lost;
    // This picture arrives while there is no context, and must be the one that comes back.
    await show(1);
    const restored = whenContext("restored");
    // The browser allows it only after the event.
    setTimeout(() => context?.restoreContext());
    await restored;
    // No packet was fed since the restoration, so what is seen here was drawn again by the player
    // itself.
    looks.push(look());
    // Proves that the reading does tell a blank canvas from a picture.
    gl.clear(gl.COLOR_BUFFER_BIT);
    looks.push(look());
    await show(2);
    return [...looks, look()];
  }, clips);
  expect(shown[0]).not.toBe("0,0,0,0");
  expect(shown).toEqual([shown[0], shown[0], "0,0,0,0", shown[0]]);
});

test.concurrent("opening and closing 50 times leaves no worker and no memory", { timeout: 600_000 }, async ({
  expect,
}) => {
  const page = await openStage();
  const client = await page.context().newCDPSession(page);
  const openAndClose = (times: number) =>
    page.evaluate(
      async ({ times, clips }) => {
        for (let time = 0; time < times; time++) {
          const { video, close } = stage.open(2, { width: 320, height: 180 }, 2);
          const slots = new Set<number>();
          // Closing only after both slots have delivered makes sure that both decoders were really
          // running.
          const both = stage.whenPicture(({ index }) => slots.add(index).size === 2 || undefined);
          for (const [slot, { type, packets }] of clips.entries()) video.feed(slot, packets[0]?.hex ?? "", type);
          await both;
          close();
        }
      },
      { times, clips },
    );
  const used = async () => {
    // Garbage is collected first, so that only what is still held counts.
    await client.send("HeapProfiler.collectGarbage");
    const heap = (await client.send("Runtime.getHeapUsage")) as unknown as Record<string, number>;
    const { nodes } = await client.send("Memory.getDOMCounters");
    return { nodes, bytes: (heap.usedSize ?? 0) + (heap.embedderHeapUsedSize ?? 0) + (heap.backingStorageSize ?? 0) };
  };
  // The first five rounds take up what is loaded or cached once; only the growth over the next 45
  // is measured.
  await openAndClose(5);
  const early = await used();
  await openAndClose(45);
  const late = await used();
  // Less than one node and about 22,000 bytes for each opening, so even a small leak that repeats
  // would show.
  expect(late.nodes - early.nodes).toBeLessThan(45);
  expect(late.bytes - early.bytes).toBeLessThan(1_000_000);
  // Polled, because the end of a worker is reported with a delay.
  await expect.poll(() => page.workers().length).toBe(0);
});
