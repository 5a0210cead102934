/**
 * Judges whether the browser can take H.265 and writes the answer into an address as `hevc=1` or
 * `hevc=0`. Safari counts as able and Chrome from version 105 on; other browsers are judged by the
 * codecs they list for WebRTC. An empty address stays empty.
 */
const agent = () => navigator.userAgent.toLowerCase();

/** Whether this browser takes H.265 over WebRTC, as the media server is told. */
export const hevcUtil = {
  // Chrome names Safari in its user agent too, and Edge names Chrome, so each check has to exclude
  // the other.
  isSafari: () => agent().includes("safari") && !agent().includes("chrome"),
  isChrome: () => agent().includes("chrome") && !agent().includes("edg"),
  getChromeVersion: () => Number(/chrome\/(\d+)/.exec(agent())?.[1] ?? 0),

  supportH265ByRtp(): boolean {
    try {
      return RTCRtpSender.getCapabilities("video")?.codecs.some(({ mimeType }) => /h265|hevc/i.test(mimeType)) ?? false;
    } catch {
      return false;
    }
  },

  browserSupportH265(): boolean {
    if (hevcUtil.isSafari()) return true;
    return hevcUtil.isChrome() ? hevcUtil.getChromeVersion() >= 105 : hevcUtil.supportH265ByRtp();
  },

  appendHevcFlag: (url: string): string =>
    url && `${url}${url.includes("?") ? "&" : "?"}hevc=${Number(hevcUtil.browserSupportH265())}`,
};
