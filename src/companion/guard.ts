import { randomBytes } from "node:crypto";
import type { IncomingMessage } from "node:http";

/**
 * The companion opens links and files for whoever may speak to it: only pages that it served itself. Each gets a
 * cookie with a token that is new at every start; scripts can't read it, and pages of other sites don't send it.
 */
export class Guard {
  private readonly token = randomBytes(24).toString("base64url");

  /** Cookies are shared by all ports of a host, so the port is part of the name. */
  private cookie(request: IncomingMessage): string {
    return `companion-${request.socket.localPort}=${this.token}`;
  }

  /** For the reply that brings a page. */
  setCookie(request: IncomingMessage): string {
    return `${this.cookie(request)}; Path=/; HttpOnly; SameSite=Strict`;
  }

  /** False for a foreign name that leads to this computer, and for pages of another origin. */
  isLocal({ headers }: IncomingMessage): boolean {
    const { host = "", origin } = headers;
    return /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(host) && (!origin || origin === `http://${host}`);
  }

  hasToken(request: IncomingMessage): boolean {
    return (request.headers.cookie ?? "").split("; ").includes(this.cookie(request));
  }
}

/** Platform servers, media and maps have any address; scripts come from here alone. */
const contentSecurityPolicy = [
  "default-src 'self'",
  "script-src 'self' 'wasm-unsafe-eval'",
  "style-src 'self' 'unsafe-inline'",
  "worker-src 'self' blob:",
  "img-src 'self' blob: data: http: https:",
  "media-src 'self' blob: data: http: https:",
  "connect-src 'self' blob: data: http: https: ws: wss:",
  "font-src 'self' data:",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'self'",
  "frame-ancestors 'self'",
].join("; ");

/** On every reply: a page on another port of this computer sends the cookie too when it asks for a script. */
const protectiveHeaders = {
  "Content-Security-Policy": contentSecurityPolicy,
  "X-Content-Type-Options": "nosniff",
  "Cross-Origin-Resource-Policy": "same-origin",
  "Cross-Origin-Opener-Policy": "same-origin",
};

/** Of all pages only the online application may stand in a frame of another site, and only of the one that is set. */
export function headersFor(path: string): Record<string, string> {
  const origin = import.meta.env.VITE_EMBEDDING_ORIGIN;
  if (path !== "/online.html" || !origin) return protectiveHeaders;
  const policy = contentSecurityPolicy.replace("frame-ancestors 'self'", `$& ${origin}`);
  return { ...protectiveHeaders, "Content-Security-Policy": policy };
}
