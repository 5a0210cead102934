/*
 * Answers the commands of one client's socket from the sample fleet in memory. The function it
 * returns checks that someone has logged in, picks a handler by command code and hands it the
 * body; the handler decodes it, looks up vehicles the user may see, and encodes its reply frames.
 * Logging in comes first, because it sets the user on which the lookups and rights depend. A
 * refused request is thrown and becomes an error frame, while a refused change to a vehicle is an
 * ordinary acknowledgement with a failing result.
 */
import { GetMediaFilelistRequestSchema } from "../../protocol/platform/gen/media_pb.ts";
import {
  GeneralACKResultType,
  GetMediaFilelistResponseSchema,
  JTDeviceGeneralACKResponseSchema,
  QlcsErrorRequestSchema,
  QlcsLogInRequestSchema,
  SendDeviceListsRequestSchema,
  SetTextIssuedRequestSchema,
} from "../../protocol/platform/gen/platform_pb.ts";
import {
  DevicesAttributeResponseSchema,
  GetDeviceConfigByTextRequestSchema,
  GetDeviceConfigByTextResponseSchema,
  QlcsLogInResponseSchema,
  SendControlCommandReqSchema,
} from "../../protocol/platform/gen/provisional_pb.ts";
import { codes, decodeMessage, encodeData, gobalPant } from "../../protocol/platform/messages.ts";
import { logIn, loginReply, NOT_FOUND, type Platform, Refused, SESSION_EXPIRED } from "./answers.ts";
import { attributes } from "./attributes.ts";
import type { Vehicle } from "./fleet.ts";
import { mayChangeSettings, mayWatch, type SampleUser, sees } from "./users.ts";
import { findVideos } from "./video/library.ts";

const { Success, Fail, NoAuthority, NotOnline } = GeneralACKResultType;
/**
 * The cast lets this code travel in the acknowledgement's result field, which is typed as the enum
 * but is a plain number on the wire.
 */
const WRONG_PASSWORD = 1004 as GeneralACKResultType;
const DEVICE_OFFLINE = 10546;
const UNKNOWN_COMMAND = 10547;

/** One connection to the command socket: each frame that comes in gives those that answer it. */
export function commandSession(platform: Platform): (code: number, body: Uint8Array) => Uint8Array[] {
  // Belongs to this connection alone. A login that throws leaves it as it was, and a later
  // successful one replaces it.
  let user: SampleUser | undefined;

  // The id must match exactly, and a vehicle outside the user's view looks the same as one that
  // doesn't exist.
  const vehicle = (deviceId: string) =>
    platform.vehicles.find((known) => known.deviceId === deviceId && user && sees(user, known));

  const acknowledge = (deviceId: string, result: GeneralACKResultType) =>
    encodeData(codes.setResult, { deviceId, result }, JTDeviceGeneralACKResponseSchema);

  /** A change to a vehicle, by a user who has the right to it. */
  const change = (deviceId: string, work: (target: Vehicle) => GeneralACKResultType) => {
    const target = vehicle(deviceId);
    // The right is checked before the vehicle's state, so a user without it learns nothing about
    // whether the vehicle is online. An unknown vehicle gets the same NotOnline as one that is
    // offline.
    if (!user || !mayChangeSettings(user)) return acknowledge(deviceId, NoAuthority);
    return acknowledge(deviceId, target?.online ? work(target) : NotOnline);
  };

  /** A recorder whose terminal number changes is known by the new one from then on, unless that is another's. */
  const register = (target: Vehicle, setting: string) => {
    // The number is the third part: "$BUS,1,13930500000" gives "13930500000". A missing part
    // becomes "", which the digits test below turns down.
    const number = setting.split(",")[2] ?? "";
    // One leading zero doesn't count, so "013930500000" and "13930500000" are the same terminal.
    const owner = platform.vehicles.find(({ deviceId }) => deviceId.replace(/^0/, "") === number.replace(/^0/, ""));
    // The recorder is set last, so a malformed number or one that another vehicle holds leaves it
    // untouched.
    if (!/^\d+$/.test(number) || (owner && owner !== target) || !target.recorder.set(setting)) return Fail;
    // Lookups compare ids exactly, so from here on, even for later texts of the same request, the
    // vehicle answers only to the new id.
    if (number !== target.deviceId) target.deviceId = number.replace(/^0/, "");
    return Success;
  };

  const answers: Record<number, (body: Uint8Array) => Uint8Array[]> = {
    [codes.heartbeat]: () => [gobalPant()],

    [codes.logIn](body) {
      user = logIn(platform, decodeMessage(QlcsLogInRequestSchema, body));
      const token = platform.sessions.open(user, "json");
      const reply = { ...loginReply(platform, user), token, userId: user.userId, companyId: 1 };
      return [encodeData(codes.logInReply, reply, QlcsLogInResponseSchema)];
    },

    [codes.queryText](body) {
      const { deviceId, configParam } = decodeMessage(GetDeviceConfigByTextRequestSchema, body);
      const target = vehicle(deviceId);
      // Unlike a change, a query tells an offline vehicle from one the user can't see.
      if (!target?.online) throw new Refused(target ? DEVICE_OFFLINE : NOT_FOUND);
      const configStr = target.recorder.query(configParam);
      // No frame at all goes back when the recorder has no answer.
      if (configStr === null) return [];
      return [encodeData(codes.textReply, { configStr }, GetDeviceConfigByTextResponseSchema)];
    },

    // Gives one acknowledgement for each text, in the order of the request; a text that fails
    // doesn't stop those after it.
    [codes.setText]: (body) =>
      decodeMessage(SetTextIssuedRequestSchema, body).textIssuedCont.map(({ deviceId, textContent }) =>
        change(deviceId, (target) => {
          // A text that is no command is a message to the driver.
          if (/^[^$]/.test(textContent)) return Success;
          if (textContent.startsWith("$BUS,")) return register(target, textContent);
          if (!textContent.startsWith("$WAKEUP")) return target.recorder.set(textContent) ? Success : Fail;
          // Waking only clears the flag and isn't passed to the recorder. It works because a
          // vehicle in low power still counts as online, which the change requires.
          target.lowPower = false;
          return Success;
        }),
      ),

    [codes.control](body) {
      const { deviceId, password, command } = decodeMessage(SendControlCommandReqSchema, body);
      return [
        change(deviceId, ({ recorder }) => {
          // The command has to carry the digest kept for the user, not the password as typed.
          if (password !== user?.digest) return WRONG_PASSWORD;
          if (command < 1 || command > 4) return Fail;
          // Both circuits share one setting, so the current state is read first to keep the one
          // that isn't being changed. A state that can't be read counts as "0,0".
          const [, fuel = "0", power = "0"] = /,(\d),(\d);/.exec(recorder.query("$FUELANDELECTSTATUS") ?? "") ?? [];
          // Odd commands cut and even ones restore; 1 and 2 are for fuel, 3 and 4 for power. With
          // "1,0" stored, command 3 writes "1,1" and command 2 writes "0,0".
          const cut = String(command % 2);
          recorder.set(`$FUELANDELECTSTATUS,${command <= 2 ? `${cut},${power}` : `${fuel},${cut}`}`);
          return Success;
        }),
      ];
    },

    [codes.mediaFiles](body) {
      const request = decodeMessage(GetMediaFilelistRequestSchema, body);
      const target = vehicle(request.deviceId);
      // A missing right or an offline vehicle gives an empty list with a count of 0, not an error.
      const mediaFileLists = user && mayWatch(user) && target?.online ? findVideos(request) : [];
      const reply = { deviceId: request.deviceId, totalFileCount: mediaFileLists.length, mediaFileLists };
      return [encodeData(codes.mediaFilesReply, reply, GetMediaFilelistResponseSchema)];
    },

    [codes.attributes](body) {
      const { deviceId } = decodeMessage(SendDeviceListsRequestSchema, body);
      // Ids the user can't see drop out of the list, while offline vehicles stay in it.
      const deviceLists = deviceId.flatMap((id) => vehicle(id) ?? []).map(attributes);
      return [encodeData(codes.attributesReply, { deviceLists }, DevicesAttributeResponseSchema)];
    },
  };

  return (code, body) => {
    try {
      // Comes before the lookup, so without a login an unknown code is also answered as an expired
      // session.
      if (!user && code !== codes.logIn && code !== codes.heartbeat) throw new Refused(SESSION_EXPIRED);
      const answer = answers[code];
      if (!answer) throw new Refused(UNKNOWN_COMMAND);
      return answer(body);
    } catch (failure) {
      // Failures other than a refusal, such as a body that can't be decoded, are reported as 400,
      // so that the exception doesn't leave this function.
      const error = { requestCmdId: code, errCode: failure instanceof Refused ? failure.code : 400 };
      return [encodeData(codes.error, error, QlcsErrorRequestSchema)];
    }
  };
}
