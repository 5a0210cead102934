/*
 * Answers the requests of a sample platform from memory, with one function for each service.
 * `openAnswers` serves those who have no session yet, and its logins open one; `answers` also
 * takes the user, whom the caller must have found beforehand. Both tables work on the same
 * `Platform` object and change it, so a registered user or an added vehicle is there for later
 * requests. A request is mostly turned down by throwing `Refused` with a code, while lookups
 * without a match tend to give an empty reply.
 */
import { randomUUID } from "node:crypto";
import type { MessageInitShape, MessageShape } from "@bufbuild/protobuf";
import { RequestServerType, SetReqType } from "../../protocol/platform/gen/platform_pb.ts";
import type { services } from "../../protocol/platform/services.ts";
import { attributes } from "./attributes.ts";
import { groups, isUnder, type Vehicle } from "./fleet.ts";
import { application, type createRecords, PASSED } from "./installationRecords.ts";
import { addVehicle, namesOf } from "./newVehicles.ts";
import { lastPosition, sensorNames, track } from "./positions.ts";
import { treeOf } from "./tree.ts";
import { type createSessions, digestOf, type SampleUser, sees } from "./users.ts";
import type { StreamServer } from "./video/streamServer.ts";
import type { Uploads } from "./video/uploads.ts";

/** The platform's error codes. */
export const WRONG_PASSWORD = 673;
export const NOT_FOUND = 1013;
export const SESSION_EXPIRED = 1008;
const USER_EXISTS = 10553;
const WRONG_INSTALLER = 10402;
const WRONG_CODE = 10002;
const NO_DEVICE = 10545;

/**
 * Thrown out of an answer to turn the request down. The number is kept in `code`, so a catcher
 * needn't take the message apart.
 */
export class Refused extends Error {
  readonly code: number;
  constructor(code: number) {
    super(`Refused with ${code}`);
    this.code = code;
  }
}

/**
 * The state that the answers share. They push to `users` and to the applications in `records`, and
 * delete from `loginCodes`, so hand on this object itself and not a copy of its lists.
 */
export interface Platform {
  port: number;
  users: SampleUser[];
  vehicles: Vehicle[];
  sessions: ReturnType<typeof createSessions>;
  records: ReturnType<typeof createRecords>;
  streams: StreamServer;
  uploads: Uploads;
  /** One-time login codes. */
  loginCodes: Map<string, SampleUser>;
}

type Services = typeof services;
type Name = keyof Services;
/** The upload is the one request that is a form. */
type Request<N extends Name> = N extends "uploadSingleChunkFile"
  ? { hash: string; file: unknown }
  : MessageShape<Services[N]["encode"]>;
/**
 * `Rest` holds what an answer gets besides the request: nothing for the open services, the user
 * for the others.
 */
export type Answers<Names extends Name, Rest extends unknown[]> = {
  [N in Names]: (request: Request<N>, ...rest: Rest) => MessageInitShape<Services[N]["decode"]>;
};
type OpenName = "Login" | "getTokenPwd" | "installLogin" | "getRegister" | "userLoginQL";
/** `searchSN` has the path of `validSnQuery`, and so its answer. */
export type InstallationName = Exclude<
  { [N in Name]: Services[N]["url"] extends `${string}/deviceSetup/${string}` ? N : never }[Name],
  OpenName | "validSnQuery" | "searchSN"
>;
/**
 * Chosen by name: a service with one of these words in it belongs here, unless another group has
 * it. One that fits no group becomes a required member of `answers`, so the type check fails until
 * it is answered there.
 */
export type VideoName = Exclude<
  Extract<Name, `${string}${"Video" | "Voip" | "Media" | "Picture" | "Ftp"}${string}`>,
  OpenName | InstallationName
>;

/** The user of a login, by password or by what stands for it. */
export function logIn(platform: Platform, login: { userName: string; userPassword: string; encryptedPwd: string }) {
  const user = platform.users.find(({ userName }) => userName === login.userName);
  // Either proof is enough: the stored `encryptedPwd`, or a plain password whose digest is the
  // stored one. An empty password is never digested.
  const isRight =
    login.encryptedPwd === user?.encryptedPwd || (login.userPassword && digestOf(login.userPassword) === user?.digest);
  // An unknown name and a wrong password give the same code.
  if (!user || !isRight) throw new Refused(WRONG_PASSWORD);
  return user;
}

/** What a login gives; every kind of server is this one. */
export const loginReply = (platform: Platform, user: SampleUser) => ({
  sessionId: platform.sessions.open(user, "messages"),
  companyName: groups[0]?.text,
  servTimestamp: String(Date.now()),
  serverInfoResp: Object.values(RequestServerType)
    .filter(Boolean)
    .map((serverType) => ({
      serverType,
      serverIp: "127.0.0.1",
      serverInnerIp: "127.0.0.1",
      serverPort: platform.port,
    })),
});

/** The services that need no session. */
export const openAnswers = (platform: Platform): Answers<OpenName, []> => ({
  Login: (request) => loginReply(platform, logIn(platform, request)),

  userLoginQL({ userName, userPwd }) {
    const user = logIn(platform, { userName, userPassword: userPwd, encryptedPwd: "" });
    return { sessionId: platform.sessions.open(user, "messages"), userName };
  },

  // Trades a one-time code for a name and an `encryptedPwd`, with which `Login` then succeeds. A
  // wrong code is reported in the reply and not thrown.
  getTokenPwd({ token }) {
    const user = platform.loginCodes.get(token);
    if (!user) return { errCode: WRONG_CODE };
    // Each code works once; a second request with it gets `WRONG_CODE`.
    platform.loginCodes.delete(token);
    return { username: user.userName, password: user.encryptedPwd, ip: "127.0.0.1", port: String(platform.port) };
  },

  installLogin({ userName, password }) {
    const user = platform.users.find((known) => known.userName === userName);
    // The password arrives here as a digest already, so it is compared directly. Lower case makes
    // the spelling of its letters irrelevant.
    if (!user || user.digest !== password.toLowerCase()) throw new Refused(WRONG_INSTALLER);
    return { sid: platform.sessions.open(user, "messages"), userId: user.userId, userName, realName: user.realName };
  },

  getRegister({ userName, password, realName, phoneNumber, companyId }) {
    const { users } = platform;
    if (users.some((known) => known.userName === userName)) throw new Refused(USER_EXISTS);
    const user = {
      userId: 101 + users.length,
      userName,
      realName,
      phoneNumber,
      password: "",
      encryptedPwd: randomUUID(),
      digest: password.toLowerCase(),
      group: companyId,
      permissionIds: [],
      style: {},
    };
    users.push(user);
    // Only a user who names a company gets an application, and it counts as passed at once.
    if (companyId) platform.records.applications.push(application(user, companyId, PASSED));
    return { success: true };
  },
});

/** The services for a user who has logged in. */
export const answers = (
  platform: Platform,
): Answers<Exclude<Name, OpenName | InstallationName | VideoName | "searchSN">, [user: SampleUser]> => {
  // Filters anew for each request, so a vehicle added meanwhile shows up. The lookups below start
  // from this list, which keeps vehicles that the user may not see out of their replies.
  const vehiclesOf = (user: SampleUser) => platform.vehicles.filter((vehicle) => sees(user, vehicle));
  // Finds a part of the id, name or serial number in any letter case. Blank text finds nothing;
  // without that check it would match every vehicle, as each text includes the empty one.
  const find = (user: SampleUser, text: string) => {
    const wanted = text.trim().toLowerCase();
    const matches = ({ deviceId, deviceName, deviceSn }: Vehicle) =>
      [deviceId, deviceName, deviceSn].some((name) => name.toLowerCase().includes(wanted));
    return wanted ? vehiclesOf(user).filter(matches) : [];
  };
  // Takes whole ids only. Unknown ones drop out silently, and the order is that of the fleet, not
  // of the request.
  const named = (user: SampleUser, ids: string[]) => vehiclesOf(user).filter(({ deviceId }) => ids.includes(deviceId));
  const tree = (user: SampleUser) => treeOf(user, vehiclesOf(user));

  return {
    // Only the first node counts. Without one the reply is the user's own group and what lies
    // below it; with one, just what lies below that node.
    getCarTree({ treeNodeArray: [opened] }, user) {
      const { group, below } = tree(user);
      return { treeNodeArray: opened ? below(opened.id) : [...group(user.group), ...below(user.group)] };
    },
    getCarTree1: (_, user) => ({
      children: vehiclesOf(user).map(({ id, fleet, deviceId, deviceName }) => ({
        id: String(id),
        pId: fleet.id,
        groupType: 2,
        text: deviceName,
        deviceId,
        deviceName,
      })),
    }),
    // The vehicle comes first, then the path of its fleet. Without an exact match the array is
    // left undefined.
    getTreeInfo({ searchText }, user) {
      const { path, vehicleNode } = tree(user);
      const vehicle = vehiclesOf(user).find(({ deviceId }) => deviceId === searchText);
      return { treeNodeArray: vehicle && [vehicleNode(vehicle), ...path(vehicle.fleet)] };
    },
    // A node may be the vehicle itself or a group above it. Filtering vehicles instead of
    // collecting by node lists each one once, even when several nodes cover it.
    getTreeNodeChildData: ({ treeNode }, user) => ({
      deviceInfoArray: vehiclesOf(user)
        .filter(({ id, fleet }) => treeNode.some((node) => node.id === id || isUnder(fleet, node.id)))
        .map(found),
    }),
    // Adding is the only change supported; any other kind is refused, as is a request without a
    // device.
    deviceCurd: ({ setReqType, deviceInfo }, user) => {
      if (setReqType !== SetReqType.AddOperator || !deviceInfo) throw new Refused(NOT_FOUND);
      return addVehicle(platform.vehicles, user, { ...deviceInfo, deviceSn: "" });
    },
    // The names derived from the serial number are spread last, so they replace those in the
    // request.
    addDeviceBySn: (request, user) => addVehicle(platform.vehicles, user, { ...request, ...namesOf(request.deviceSn) }),

    searchDevice: ({ searchText }, user) => ({ devicesArray: find(user, searchText).map(found) }),
    searchDevicesByCondition: (request, user) => ({
      deviceInfo: find(user, request.deviceSn || request.deviceId || request.deviceName).map(found),
    }),
    SearchDevicesBySn: ({ sn }, user) => ({ deviceInfo: find(user, sn).map(found) }),
    validSnQuery({ sn }, user) {
      const vehicle = vehiclesOf(user).find(({ deviceSn }) => deviceSn === sn);
      if (!vehicle) throw new Refused(NO_DEVICE);
      return { sn, deviceId: vehicle.deviceId, plateNumber: vehicle.deviceName, isOnline: vehicle.online };
    },
    getDeviceDetail: ({ identifier }, user) => ({ deviceNodeList: find(user, identifier).map(detail) }),
    // Position fields are spread after the states and win where both have the same name.
    getDeviceLastGpsCache: ({ deviceId }, user) => ({
      gpsInfo: named(user, deviceId).map((vehicle) => ({ ...states(vehicle), ...lastPosition(vehicle) })),
      sensorConfig: sensorNames,
    }),
    getDevicesAttribute: ({ deviceId }, user) => ({ deviceLists: named(user, deviceId).map(attributes) }),
    // A vehicle that is unknown or hidden from the user gives an empty reply, without even a
    // status code.
    searchDeviceFullGps({ deviceid, startime, endtime }, user) {
      const [vehicle] = named(user, [deviceid]);
      return vehicle ? { statuscode: 1, gpsInfo: track(vehicle, startime, endtime), sensorConfig: sensorNames } : {};
    },
  };
};

/**
 * Defined below its users, which works because the answers run only after the module has loaded.
 */
const found = ({ deviceId, deviceName, deviceSn, company, fleet, online, channels }: Vehicle) => ({
  deviceId,
  deviceName,
  deviceSn,
  company: company.text,
  fleet: fleet.text,
  devMaxChn: channels,
  deviceState: Number(online),
});

const detail = (vehicle: Vehicle) => ({
  current: { nodeId: vehicle.id, nodeName: vehicle.deviceId },
  deviceName: vehicle.deviceName,
  companyName: vehicle.company.text,
  maxChn: vehicle.channels,
  ...states(vehicle),
});

/**
 * The flags go out as numbers, true as 1 and false as 0. Both the detail and the last position use
 * them.
 */
const states = ({ online, ignition, inAlarm, lowPower, located }: Vehicle) => ({
  deviceState: Number(online),
  deviceAccState: Number(ignition),
  deviceInAlarm: Number(inAlarm),
  deviceLowPower: Number(lowPower),
  deviceIsLocated: Number(located),
});
