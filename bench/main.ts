import { benchBsdDrag } from "./bsdDrag.ts";
import { benchDownload } from "./download.ts";
import { benchFrames } from "./frames.ts";
import { benchLive } from "./live.ts";
import { benchMaps } from "./maps.ts";
import { benchOnlineVideo } from "./onlineVideo.ts";
import { benchPages } from "./pages.ts";
import { benchPlatform } from "./platform.ts";
import { benchShell } from "./shell.ts";
import { benchStreams } from "./streams.ts";
import { benchTree } from "./tree.ts";
import { benchVideo } from "./video.ts";

for (const bench of [
  benchDownload,
  benchBsdDrag,
  benchFrames,
  benchLive,
  benchMaps,
  benchOnlineVideo,
  benchPages,
  benchPlatform,
  benchShell,
  benchStreams,
  benchTree,
  benchVideo,
]) {
  for (const line of await bench()) console.log(line);
}
