/** The sample platform that runs beside these pages, if they come from `npm start`. */
export function samplePlatform(): { ip?: string; port?: string } {
  const { document, location } = globalThis;
  return (
    new RegExp(`(?:^|; )platform-${location?.port}=(?<ip>[^:;]+):(?<port>\\d+)`).exec(document?.cookie)?.groups ?? {}
  );
}
