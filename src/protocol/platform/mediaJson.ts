/** What the platform's media services with JSON take, and the `data` of their replies. */
export interface MediaJson {
  previewVideo: [Channels & { dataType: number; streamType: number; playFormat: number }, { videos?: Video[] }];
  closePreviewVideo: [Channels & { dataType: number; streamType: number }, object];
  playback: [
    Channels & Span & Record<"dataType" | "streamType" | "playFormat" | "method" | "multiple" | "serverType", number>,
    { videos?: Video[] },
  ];
  createDownloadTask: [
    Channels &
      Span &
      Record<"downloadType" | "streamType" | "storeType" | "downloadFileFormat" | "fileSavedPosition", number>,
    { taskIds?: string[] },
  ];
  getDownloadStatus: [{ taskIds: string[] }, { downloadingMediaInfos?: DownloadStatus[] }];
  stopDownloadTask: [{ taskId?: string }, object];
}

interface Channels {
  deviceId: string;
  /** Counted from 1. */
  channels: number[];
}

/** In seconds since 1970. */
interface Span {
  startTime: number;
  endTime: number;
}

interface Video {
  channel?: number;
  playUrl?: string;
}

export interface DownloadStatus {
  taskId: string;
  /** 0 when the file is on the platform. */
  downloadResult: number;
  /** In bytes. */
  filesize?: number;
  downloadSpeed?: string | number;
  progress?: string | number;
}

/** The `playFormat` of a request: which kind of address it asks for. */
export const WEBRTC_ADDRESS = 2;
export const FLV_ADDRESS = 3;

/** The `dataType` of a request. */
export const DATA = { all: 0, video: 1, talk: 2, audio: 3 } as const;

/** The `avType` of pictures. */
export const PICTURES = 5;
