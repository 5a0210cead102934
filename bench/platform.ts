/*
 * Measures the platform's protocol in two ways: one large tree message is encoded and decoded in
 * memory, and a burst of queries goes through a WebSocket to the sample platform. The times for
 * the tree are printed without a limit, while the rate of replies has one. In `benchReplies`, each
 * `next` is called before the message that brings its replies is sent, as it counts from the
 * moment of the call.
 */
import { WebSocket } from "ws";
import { platformSocket } from "../src/platform/socket.ts";
import { fromWebSocket } from "../src/platform/webSocket.ts";
import { GetUserTreeNodesResponseSchema } from "../src/protocol/platform/gen/provisional_pb.ts";
import { codes, decodeMessage, encodeLogin, encodeMessage, encodeTextSend } from "../src/protocol/platform/messages.ts";
import { startSamplePlatform } from "../src/sample/platform/platform.ts";
import { atLeast } from "./limits.ts";

const VEHICLES = 10_000;
const ROUNDS = 20;
const QUERIES = 5000;

/**
 * The tree's work is synchronous and done before the sample platform starts, so the two don't
 * disturb each other.
 */
export const benchPlatform = async () => [benchTreeMessage(), await benchReplies()];

/** The largest message that the platform sends: one level of the tree with all vehicles of a large company. */
function benchTreeMessage(): string {
  const treeNodeArray = Array.from({ length: VEHICLES }, (_, index) => ({
    id: 7_000_000 + index,
    parentId: 12,
    text: `${100 + (index % 900)} ABC 02`,
    groupType: 2 as const,
    deviceId: `0139${30_500_000 + index}`,
    devMaxChn: 4,
    deviceState: index % 2,
    DeviceAccState: 1,
    deviceIsLocated: 1,
  }));
  const bytes = encodeMessage(GetUserTreeNodesResponseSchema, { treeNodeArray });
  // Gives the mean of all rounds: 20 rounds in 100 ms are 5.0 ms.
  const time = (work: () => unknown) => {
    const began = performance.now();
    for (let round = 0; round < ROUNDS; round++) work();
    return ((performance.now() - began) / ROUNDS).toFixed(1);
  };
  const encoding = time(() => encodeMessage(GetUserTreeNodesResponseSchema, { treeNodeArray }));
  const decoding = time(() => decodeMessage(GetUserTreeNodesResponseSchema, bytes));
  const size = Math.round(bytes.length / 1000);
  return `Platform tree of ${VEHICLES} vehicles, ${size} KB: encoded in ${encoding} ms, decoded in ${decoding} ms`;
}

/** The replies to queries that all go out at once, through the sample platform's socket. */
async function benchReplies(): Promise<string> {
  const platform = await startSamplePlatform();
  const [user] = platform.users;
  const [vehicle] = platform.vehicles;
  const socket = platformSocket((url) => fromWebSocket(new WebSocket(url) as never));
  const next = (code: Parameters<typeof socket.on>[0], count = 1) =>
    new Promise<void>((resolve) => {
      const off = socket.on(code, () => {
        // Goes on at the last awaited message: with 5000, the first 4999 leave a number above zero
        // and return. `count` must be at least 1, since from 0 it would run into the negative and
        // never resolve.
        if (--count) return;
        off();
        resolve();
      });
    });
  // The listener is on before the socket opens, so the reply to the login can't be missed.
  const loggedIn = next(codes.logInReply);
  const login = encodeLogin({ userName: user?.userName, userPassword: user?.password });
  socket.open(`ws://127.0.0.1:${platform.port}/ws`, login);
  await loggedIn;

  const began = performance.now();
  // Replies are counted by their code alone and not matched to queries.
  const answered = next(codes.textReply, QUERIES);
  const query = encodeTextSend({ deviceId: vehicle?.deviceId, configParam: "$WEB3VERSION" });
  // The same encoded bytes go out each time, without waiting for a reply, so the rate includes
  // sending but not encoding.
  for (let sent = 0; sent < QUERIES; sent++) socket.send(query);
  await answered;
  const speed = QUERIES / ((performance.now() - began) / 1000);
  socket.close();
  await platform.close();
  return `Platform socket: ${atLeast(speed, " replies/s", 1000)}`;
}
