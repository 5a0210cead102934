/** What to capture. A missing kind isn't captured; an empty device id stands for the default device. */
export interface CaptureChoice {
  isScreen: boolean;
  audio?: { deviceId: string };
  video?: { deviceId: string; w?: number; h?: number };
}

/**
 * With `exact`, a named device that is gone makes the request fail instead of yielding another
 * one. An empty id adds no constraint, and `{}` still asks for the kind, as `false` would not.
 */
const device = (deviceId: string) => (deviceId ? { deviceId: { exact: deviceId } } : {});

export const Media = {
  constraintsOf({ isScreen, audio, video }: CaptureChoice): MediaStreamConstraints {
    // Both sides must be non-zero to count: 640 by 480 asks for exactly that, while 640 by 0 or 0
    // by 0 leaves the size open.
    const size = video?.w && video.h ? { width: { exact: video.w }, height: { exact: video.h } } : {};
    // For a screen the device ids are dropped, as the user picks the source in the browser's own
    // dialogue.
    return {
      audio: audio ? device(isScreen ? "" : audio.deviceId) : false,
      video: video ? { ...device(isScreen ? "" : video.deviceId), ...size } : false,
    };
  },

  async createMediaStream(choice: CaptureChoice): Promise<MediaStream> {
    const constraints = Media.constraintsOf(choice);
    const { mediaDevices } = navigator;
    // A screen can't be captured without its picture.
    if (choice.isScreen) return mediaDevices.getDisplayMedia({ ...constraints, video: constraints.video || true });
    return mediaDevices.getUserMedia(constraints);
  },
};

export function stopTracks(tracks: MediaStreamTrack[] = []) {
  // Stopping a track that has already ended does nothing, so callers may pass lists that overlap.
  for (const track of tracks) track.stop();
}

const quickScan = [
  { label: "4K(UHD)", width: 3840, height: 2160 },
  { label: "1080p(FHD)", width: 1920, height: 1080 },
  { label: "UXGA", width: 1600, height: 1200, ratio: "4:3" },
  { label: "720p(HD)", width: 1280, height: 720 },
  { label: "SVGA", width: 800, height: 600 },
  { label: "VGA", width: 640, height: 480 },
  { label: "360p(nHD)", width: 640, height: 360 },
  { label: "CIF", width: 352, height: 288 },
  { label: "QVGA", width: 320, height: 240 },
  { label: "QCIF", width: 176, height: 144 },
  { label: "QQVGA", width: 160, height: 120 },
];

export const GetAllScanResolution = () => quickScan;

/** Rejects when the camera doesn't open at exactly this size. */
export async function isSupportResolution(w: number, h: number) {
  // The tracks are stopped at once, as the answer lies in whether the promise resolves; it carries
  // no value.
  stopTracks((await Media.createMediaStream({ isScreen: false, video: { deviceId: "", w, h } })).getTracks());
}

export async function GetSupportCameraResolutions() {
  const supported: typeof quickScan = [];
  // All sizes are asked for at once, and `allSettled` waits past the refusals. Each size is added
  // when its own request succeeds, so the result follows the order of the answers, not that of the
  // table.
  await Promise.allSettled(
    quickScan.map((size) => isSupportResolution(size.width, size.height).then(() => supported.push(size))),
  );
  return supported;
}

export async function GetAllMediaDevice(): Promise<MediaDeviceInfo[]> {
  // Browsers leave `mediaDevices` out on pages without a secure context. Both failures here are
  // plain strings, not `Error` objects.
  if (!navigator.mediaDevices?.enumerateDevices) throw "enumerateDevices() not supported.";
  return navigator.mediaDevices.enumerateDevices().catch(({ name, message }) => Promise.reject(`${name}: ${message}`));
}
