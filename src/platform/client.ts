import type { MessageInitShape } from "@bufbuild/protobuf";
import { type ApiDescriptor, services } from "../protocol/platform/services.ts";
import { decodeSparse } from "../protocol/platform/sparse.ts";
import { type DeviceTreeNode, getNowCarAllTree } from "../protocol/platform/tree.ts";
import { type Connection, protobufClient, type Reply, type UploadRecord } from "./http.ts";
import { jsonClient } from "./json.ts";

/** In ms. A lost answer is given up as soon as that to a login: there are no menus without it. */
const LONGEST_USER_INFO = 10_000;

type Services = typeof services;
type Params<Service extends ApiDescriptor> = MessageInitShape<Service["encode"]>;
type Calls = {
  [Name in keyof Services]: (params: Params<Services[Name]>) => Promise<Reply<Services[Name]>>;
};

/** The user's record on the platform; further fields travel with it unread. */
export interface UserRecord {
  permissionIds?: number[];
  style?: { app?: { defaultMap?: string; checkedPermit?: { permitId: number; checked: boolean }[] } };
  [field: string]: unknown;
}

/** All services of the platform, each a function from the request's fields to those of the reply. */
export function platformServices(connection: Connection) {
  const { post, upload } = protobufClient(connection);
  const { session } = connection;
  const { sendDovRequest, sendDovNewRequest } = jsonClient(connection);
  const calls = Object.fromEntries(
    Object.entries(services).map(([name, service]) => [name, (params: object) => post(service, params)]),
  ) as unknown as Calls;

  return {
    ...calls,

    // This reply and the next may hold thousands of vehicles.
    getTreeNodeChildData: (request: Params<Services["getTreeNodeChildData"]>) =>
      post(services.getTreeNodeChildData, request, decodeSparse),

    /**
     * The nodes, the root or the opened level first; false when the reply holds none, or a fault that is told. Without a
     * node to open, those at the top of what the user sees.
     */
    async getCarTree(
      request: Params<Services["getCarTree"]> & { channel?: boolean },
      tellFault: (errCode: number) => void = () => {},
    ): Promise<DeviceTreeNode[] | false> {
      const { userName = "", userGuid = "" } = session.httpUserInfo;
      const level = request.treeNodeArray ? request : { userName, userGuid, ...request };
      const { treeNodeArray, errCode } = await post(services.getCarTree, level, decodeSparse);
      if (errCode) tellFault(errCode);
      if (treeNodeArray) return getNowCarAllTree(treeNodeArray, request);
      console.warn("查询不到数据");
      return false;
    },

    uploadSingleChunkFile: (record: UploadRecord) => upload(services.uploadSingleChunkFile, record),

    getUserInfo: (user: { userId: number; companyId: number }) =>
      sendDovRequest<UserRecord>("api/v1/user/info", user, LONGEST_USER_INFO),
    setUserInfo: (user: UserRecord) => sendDovRequest("api/v1/user/updateInfo", user),
    getInfo: (company: { name: string }) => sendDovRequest<object>("api/v1/organization/getInfo", company),
    createDriver: (driver: object) => sendDovRequest("api/v1/driver/create", driver),
    uploadDriverImage: (picked: { tempFilePaths: string[] }) =>
      sendDovNewRequest<{ imageId: string | number }>("upload/driver/images", picked),
  };
}
