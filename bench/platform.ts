import { GetUserTreeNodesResponseSchema } from "../src/protocol/platform/gen/provisional_pb.ts";
import { decodeMessage, encodeMessage } from "../src/protocol/platform/messages.ts";

const VEHICLES = 10_000;
const ROUNDS = 20;

/** The largest message that the platform sends: one level of the tree with all vehicles of a large company. */
export async function benchPlatform(): Promise<string[]> {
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
  const time = (work: () => unknown) => {
    const began = performance.now();
    for (let round = 0; round < ROUNDS; round++) work();
    return ((performance.now() - began) / ROUNDS).toFixed(1);
  };
  const encoding = time(() => encodeMessage(GetUserTreeNodesResponseSchema, { treeNodeArray }));
  const decoding = time(() => decodeMessage(GetUserTreeNodesResponseSchema, bytes));
  const size = Math.round(bytes.length / 1000);
  return [`Platform tree of ${VEHICLES} vehicles, ${size} KB: encoded in ${encoding} ms, decoded in ${decoding} ms`];
}
