export interface LoginServer {
  /** With its scheme. */
  ip: string;
  port: string;
}

/** The login ports behind which a platform speaks TLS. */
const SECURE_PORTS = ["8365", "10211"];

export const isSecure = (port: string | number) => SECURE_PORTS.some((secure) => Number(secure) === Number(port));

/** The secure port that a text names anywhere. */
export const securePort = (text: string) => SECURE_PORTS.find((port) => text.includes(port));

/** The server of a login form, whose address may lack the scheme. */
export function loginServer({ ip, port }: LoginServer): LoginServer {
  if (/^https?:\/\//.test(ip)) return { ip, port };
  return { ip: `${securePort(port) ? "https" : "http"}://${ip}`, port };
}

/** Whether `ip` is a scheme and a host alone, and `port` a port: a link or a reply may have put a path into either. */
export const isServer = ({ ip, port }: LoginServer) =>
  /^https?:\/\/([\p{L}\d._-]+|\[[\da-fA-F:.]+\])$/u.test(ip) && /^\d{1,5}$/.test(port) && Number(port) <= 65_535;

/** Where a platform has its command socket, and the addresses that the web applications get. */
export function platformAddresses({ ip, port }: LoginServer) {
  const host = ip.slice(ip.indexOf("//") + 2);
  const secure = securePort(port);
  const [login, video] = host.includes("8365") ? ["8365", "8335"] : [port, `${port.charAt(0)}335`];
  return {
    loginIp: `${host}:${login}`,
    videoIP: `${host}:${video}`,
    socketUrl: secure ? `wss://${host}:${secure}/ws` : `ws://${host}:${port}/ws`,
  };
}
