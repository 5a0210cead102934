/*
 * Routes an HTTP request by its path to the map, the test page, pictures, downloads, JSON services
 * or Protocol Buffers services, in that order, and the first match answers. The two kinds of
 * service look up the session, read the body as a form or in their own format, and call the answer
 * found. They report failure differently: message services with status 500 and an encoded error,
 * JSON services with a code inside a reply of status 200.
 */
import type { IncomingHttpHeaders } from "node:http";
import type { DescMessage } from "@bufbuild/protobuf";
import { ErrorSchema } from "../../protocol/platform/gen/installation_pb.ts";
import { QlcsErrorRequestSchema } from "../../protocol/platform/gen/platform_pb.ts";
import { decodeMessage, encodeMessage } from "../../protocol/platform/messages.ts";
import { type ApiDescriptor, services } from "../../protocol/platform/services.ts";
import { answers, NOT_FOUND, openAnswers, type Platform, Refused, SESSION_EXPIRED } from "./answers.ts";
import { installationAnswers } from "./installation.ts";
import { jsonAnswers } from "./json.ts";
import { answerMapRequest } from "./map.ts";
import { answerProtoTest, PROTO_TEST_PATH } from "./protoTest.ts";
import { videoAnswers } from "./video/answers.ts";
import { answerDownload } from "./video/files.ts";
import { videoJsonAnswer } from "./video/json.ts";

export interface Reply {
  status: number;
  body: Uint8Array | string;
  headers?: Record<string, string>;
}

/**
 * Refusal code for installation services without a valid session; the other message services use
 * SESSION_EXPIRED.
 */
const LOGIN_FIRST = 10002;
const ATTACHMENTS = "v1/api/mgmt/deviceSetup/attachment/";

/** Answers a request to one of the platform's HTTP services; an unknown path has no answer. */
export function answerRequest(
  platform: Platform,
  path: string,
  headers: IncomingHttpHeaders,
  body: Uint8Array,
): Reply | Promise<Reply> | undefined {
  const ofMap = answerMapRequest(path);
  if (ofMap) return { status: 200, ...ofMap };
  // The call to read the vehicles anew: this platform has them at once.
  if (path === "UserDbUpdateEnd") return { status: 200, body: "" };
  if (path === PROTO_TEST_PATH) return answerProtoTest(body);
  // The rest of the path after the prefix is the key of the picture. An unknown key falls through
  // to the later routes.
  const picture = path.startsWith(ATTACHMENTS) && platform.records.pictures.get(path.slice(ATTACHMENTS.length));
  if (picture) return answerPicture(picture);
  const download = answerDownload(platform, path);
  if (download) return download;
  const json = jsonAnswers[path] ?? videoJsonAnswer(platform, path);
  if (json) return answerJson(platform, json, headers, body);
  // The empty array lets the destructuring yield undefined for an unknown path, which the caller
  // turns into 404.
  const [name, service] = Object.entries<ApiDescriptor>(services).find(([, { url }]) => url === path) ?? [];
  return service && answerMessage(platform, String(name), service, headers, body);
}

/** Pages show pictures by their address alone, so no session is asked for. */
async function answerPicture(picture: Blob): Promise<Reply> {
  return { status: 200, body: new Uint8Array(await picture.arrayBuffer()), headers: { "content-type": "image/jpeg" } };
}

/**
 * Decodes the request, answers it and encodes the reply. Whatever is thrown on the way, also by
 * decoding or by an answer, becomes an encoded error in the catch.
 */
async function answerMessage(
  platform: Platform,
  name: string,
  service: ApiDescriptor,
  headers: IncomingHttpHeaders,
  body: Uint8Array,
): Promise<Reply> {
  const isInstallation = service.url.includes("/deviceSetup/");
  try {
    const form = await readForm(headers, body);
    const request = form ?? decodeMessage(service.encode, body);
    // Services found among the open answers are served before a session is looked for.
    const open = Reflect.get(openAnswers(platform), name);
    if (open) return { status: 200, body: encodeMessage(service.decode, open(request)) };

    // The header goes before a session named inside the request.
    const token = headers["x-token"] ?? sessionIn(request);
    const session = platform.sessions.use(token, "messages");
    if (!session) throw new Refused(isInstallation ? LOGIN_FIRST : SESSION_EXPIRED);
    // Where two sets share a name, the later one wins.
    const known = { ...answers(platform), ...installationAnswers(platform), ...videoAnswers(platform) };
    // A service without an answer under its name throws here and ends as code 400.
    const reply = Reflect.get(known, name)(request, session.user);
    // Hands the token back with the session's expiry, so the client knows how long it can go on.
    const renewed = { "x-token": String(token), "x-expiry": new Date(session.expiry).toISOString() };
    return { status: 200, body: encodeMessage(service.decode, reply), headers: renewed };
  } catch (failure) {
    // Installation services have an error message of their own, except for requests sent as a
    // form.
    return refuse(failure, isInstallation && !isForm(headers) ? ErrorSchema : QlcsErrorRequestSchema);
  }
}

/** The online application names its session inside the request. */
function sessionIn({ httpUser, userInfo }: Partial<Record<"httpUser" | "userInfo", { userGuid: string }>>) {
  // Without either field this is undefined, and httpUser wins if both are there.
  return (httpUser ?? userInfo)?.userGuid;
}

function refuse(failure: unknown, schema: DescMessage): Reply {
  // Only a Refused carries its own code; a body that can't be decoded, for example, gives 400.
  const code = failure instanceof Refused ? failure.code : 400;
  // Code and text stand under both pairs of names, so one object serves either schema.
  const error = { code, errCode: code, desc: String(failure), errDes: String(failure) };
  return { status: 500, body: encodeMessage(schema, error) };
}

async function answerJson(
  platform: Platform,
  answer: (typeof jsonAnswers)[string],
  headers: IncomingHttpHeaders,
  body: Uint8Array,
): Promise<Reply> {
  const session = platform.sessions.use(headers["x-token"], "json");
  // The body is read even without a session, so broken JSON rejects before SESSION_EXPIRED can be
  // reported, and the server answers 400.
  const request = (await readForm(headers, body)) ?? JSON.parse(String(body));
  const data = session && answer(request, session.user, platform);
  // An answer without data means not found; an empty list still counts as data.
  const code = session ? (data ? 200 : NOT_FOUND) : SESSION_EXPIRED;
  return { status: 200, body: JSON.stringify({ code, data }), headers: { "content-type": "application/json" } };
}

const isForm = (headers: IncomingHttpHeaders) => headers["content-type"]?.startsWith("multipart/form-data");

async function readForm(headers: IncomingHttpHeaders, body: Uint8Array): Promise<object | undefined> {
  if (!isForm(headers)) return undefined;
  // Response is used for its multipart parser, which needs the boundary from the content-type
  // header.
  const form = await new Response(body as BodyInit, { headers: headers as Record<string, string> }).formData();
  // Of a field that is sent twice, the last value stays.
  return Object.fromEntries(form);
}
