/** Messages between the page and its decode workers. Each direction numbers its messages on its own. */
export const request = {
  kInitDecoderReq: 0,
  kUninitDecoderReq: 1,
  kOpenDecoderReq: 2,
  kCloseDecoderReq: 3,
  kFeedDataReq0: 4,
  kStartDecodingReq: 5,
  kPauseDecodingReq: 6,
  kFeedDataReq1: 40,
  kFeedDataReq2: 41,
  kFeedDataReq3: 42,
  kFeedDataReq4: 45,
} as const;

export const response = {
  kInitDecoderRsp: 0,
  kUninitDecoderRsp: 1,
  kOpenDecoderRsp: 2,
  kCloseDecoderRsp: 3,
  kVideoFrame: 4,
  kAudioFrame: 5,
  kStartDecodingRsp: 6,
  kPauseDecodingRsp: 7,
  kDecodeFinishedEvt: 8,
  kAudioFrame1: 55,
  kAudioFrame2: 56,
  kAudioFrame3: 57,
} as const;

/*
 * Codes of players that are driven by messages themselves, and of workers that download a file range by range.
 * No application imports these four.
 */
export const playerRequest = { kPlayVideoReq: 0, kPauseVideoReq: 1, kStopVideoReq: 2 } as const;
export const playerResponse = { kPlayVideoRsp: 0, kAudioInfo: 1, kVideoInfo: 2, kAudioData: 3, kVideoData: 4 } as const;
export const downloadRequest = { kGetFileInfoReq: 0, kDownloadFileReq: 1, kCloseDownloaderReq: 2 } as const;
export const downloadResponse = { kGetFileInfoRsp: 0, kFileData: 1 } as const;

type Request = typeof request;
type Response = typeof response;

export type WorkerRequest =
  /** Size hint, and bytes of the feed buffer. */
  | { t: Request["kInitDecoderReq"]; s: number; c: number }
  | { t: Request["kUninitDecoderReq" | "kOpenDecoderReq" | "kCloseDecoderReq" | "kPauseDecodingReq"] }
  /**
   * One packet: its payload type (98 H.264, 99 H.265), its slot, the number of that slot's stream, when it came if it may
   * get too late, and a spent picture for the next one to lie in.
   */
  | {
      t: Request["kFeedDataReq0"];
      d: Uint8Array;
      type: number;
      ch: number;
      stream?: number;
      cameAt?: number;
      spare?: Uint8Array;
    }
  /** Milliseconds between decode steps. */
  | { t: Request["kStartDecodingReq"]; i: number }
  | { t: Request["kFeedDataReq4"]; d: Uint8Array; type: number; action?: number; json?: unknown };

/** A decoded picture: the luma plane of w × h bytes, then both chroma planes of half that width and height. */
export interface VideoFrame {
  t: Response["kVideoFrame"];
  s: 0;
  d: Uint8Array;
  w: number;
  h: number;
  /** The slot of the packet, and the number of its stream. */
  index: number;
  stream?: number;
}

export type WorkerResponse =
  /** The module's result; 0 is success. */
  | { t: Response["kInitDecoderRsp"]; e: number }
  | {
      t: Response["kOpenDecoderRsp"];
      e: number;
      /** Duration, pixel format, width, height. */
      v?: { d: number; p: number; w: number; h: number };
      /** Sample format, channels, sample rate. */
      a?: { f: number; c: number; r: number };
    }
  | VideoFrame
  | { t: Response["kDecodeFinishedEvt"] }
  | { t: Response["kAudioFrame3"]; d: Uint8Array; action: 4 };
