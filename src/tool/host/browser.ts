/** What the user agent's text tells of the host. */
export function readUserAgent(text: string) {
  return {
    trident: text.includes("Trident"),
    presto: text.includes("Presto"),
    webKit: text.includes("AppleWebKit"),
    gecko: text.includes("Gecko") && !text.includes("KHTML"),
    mobile: text.includes("AppleWebKit"),
    ios: /\(i[^;]+;( U;)? CPU.+Mac OS X/.test(text),
    android: /Android|Linux/.test(text),
    iPhone: /iPhone|Mac/.test(text),
    iPad: text.includes("iPad"),
    webApp: !text.includes("Safari"),
  };
}

export const browserVersion = readUserAgent(navigator.userAgent);
