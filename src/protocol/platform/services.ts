/*
 * Maps the name of each platform service to what a request needs: a path, the kind of server, the
 * schemas of request and reply, and in one case a time limit. The tables are constants and send
 * nothing themselves. `as const satisfies` checks each row against `ApiDescriptor` but keeps its
 * literal types, so the message types of a call can be inferred from the service's name. The JSON
 * services stand apart with just a path, as they have no schemas; their keys are those of
 * `MediaJson`, which holds the types, so a new one has to be entered in both.
 */
import type { DescMessage } from "@bufbuild/protobuf";
import { EmptySchema } from "@bufbuild/protobuf/wkt";
import {
  AddCompanyApplicationReqSchema,
  AddTicketReqSchema,
  CheckChunkReqSchema,
  DeleteTicketReqSchema,
  DeviceAttributeSchema,
  GetCompanyApplicationRespSchema,
  GetSetupCompanyRespSchema,
  GetSetupNoticePersonallyReqSchema,
  GetSetupNoticeRespSchema,
  GetTemplateByUidReqSchema,
  GetTicketReqSchema,
  LoginReqSchema,
  LoginRespSchema,
  MergeChunkRespSchema,
  OperationGeneralRespSchema,
  RegisterReqSchema,
  SetupWorkerSchema,
  TemplateSchema,
  UpdateSetupWorkerPersonallyReqSchema,
  UpdateTicketReqSchema,
  ValidateSnReqSchema,
  WorkerGetTicketRespSchema,
} from "./gen/installation_pb.ts";
import {
  CurdResponseSchema,
  DevicesAndGroupsMessageSchema,
  GetFtpOneDayPicturesRequestSchema,
  GetFtpOneDayPicturesResponseSchema,
  GetMediaFilelistRequestSchema,
  GetPictureContentsByTimeStampRequestSchema,
  GetPictureContentsByTimeStampResponseSchema,
  GetUploadFtpPictureDaysRequestSchema,
  GetUploadFtpPictureDaysResponseSchema,
  HttpUserInfoSchema,
  SearchFtpServerInfoRequestSchema,
  SearchFtpServerInfoResponseSchema,
  SetGeneralResponseSchema,
  UserLoginRequestSchema,
  UserLoginResponseSchema,
} from "./gen/media_pb.ts";
import {
  GetMediaFilelistResponseSchema,
  QlcsErrorRequestSchema,
  QlcsLogInRequestSchema,
  type RequestServerType,
} from "./gen/platform_pb.ts";
import {
  AddDeviceBySnRequestSchema,
  ControlPlayBackVideoRequestSchema,
  DeviceCurdRequestSchema,
  DevicesAttributeResponseSchema,
  DevicesLastGpsResponseSchema,
  DownloadMediaInfoRequestV2Schema,
  GetDeviceListsMessageRequestSchema,
  GetDeviceNodeInfoReqSchema,
  GetDeviceNodeInfoRespSchema,
  GetOneDeviceTreeNodesRequestSchema,
  GetTreeNodeAllDevicesRequestSchema,
  GetTreeNodeAllDevicesResponseSchema,
  GetUserTreeNodesRequestSchema,
  GetUserTreeNodesResponseSchema,
  LoginWithTokenReqSchema,
  LoginWithTokenRespSchema,
  PreviewDevicePictureRequestSchema,
  PreviewDevicePictureResponseSchema,
  QlcsLogInResponseSchema,
  QlcsPlayBackRequestSchema,
  QlcsPlayBackResponseSchema,
  SearchDeviceIdAndCarNumberRequestSchema,
  SearchDeviceIdAndCarNumberResponseSchema,
  SearchDevicesByConditionRequestSchema,
  SearchDevicesByConditionResponseSchema,
  SearchDevicesBySnRequestSchema,
  SearchFullGpsRespSchema,
  SearchGPS_sSchema,
  StartPlayBackVideoRequestSchema,
  StartPreviewDeviceVideoRequestSchema,
  StartPreviewDeviceVideoResponseSchema,
  StartVoipRequestSchema,
  StartVoipResponseSchema,
  StopPreviewDeviceVideoRequestSchema,
  StopVoipRequestSchema,
} from "./gen/provisional_pb.ts";

/** The kind of server that offers a service; without one it is the platform itself. */
export type ServerType = keyof typeof RequestServerType;

/**
 * The shape that each row of `services` is checked against: a misspelt property or an unknown kind
 * of server is a compile error. The rows keep their own narrower types, so a row without `timeout`
 * or `urlEnum` has no such property as far as the compiler knows. Code that handles rows in
 * general has to take them as `ApiDescriptor` before it reads these two.
 */
export interface ApiDescriptor {
  /**
   * A path without a host or a leading slash. It doesn't identify a service: `validSnQuery` and
   * `searchSN` have the same path and schemas but differ in `urlEnum`, and `getTemplate` and
   * `getQueryMode` agree in everything. Anything that is stored or looked up by service, such as a
   * cache, therefore needs the row's name as its key, or at least the server beside the path.
   */
  url: string;
  /**
   * The name of a member of `RequestServerType`, not its number; the enumeration is imported as a
   * type, so a caller that needs the number has to look it up. The server can't be told from the
   * path or the messages: `closeVideoStream` and `stopPreviewDeviceVideoV2` take the same request
   * and give the same reply, but the first goes to the platform itself and the second to
   * `ReqServerUserManage`.
   */
  urlEnum?: ServerType;
  /**
   * The schema of the request. It is required even where there is nothing to say: `getCompany` has
   * `EmptySchema`, which encodes to no bytes. One schema may serve several services, as
   * `GetTicketReqSchema` does for `getCompanyList`, `uploadSingleChunkFile` and `getSetupTicket`,
   * so a change to its fields reaches them all.
   */
  encode: DescMessage;
  /**
   * The schema of the reply. Protocol Buffers bytes don't name their message, so a wrong schema
   * here may well decode without an error and give wrong or empty fields. Similar rows can differ
   * in just this: `getPersonally` and `getUpdatePersonally` send the same request, but one is
   * answered with a `SetupWorkerSchema` record and the other with a general result. For
   * `addDeviceBySn` the ordinary reply is a `QlcsErrorRequestSchema` record, so that type alone
   * doesn't mean failure.
   */
  decode: DescMessage;
  /** In ms. */
  timeout?: number;
}

/**
 * Ten seconds, set for `Login` alone. The other rows that log in, `getTokenPwd`, `userLoginQL` and
 * `installLogin`, name no limit, so a change here doesn't reach them.
 */
const LOGIN_TIMEOUT = 10_000;

/**
 * Ends in a slash, so rows add a bare name: with `register` it gives
 * `v1/api/wechat/mgmt/deviceSetup/setupWorker/register`. `installLogin`, `getCompany` and
 * `getOrderList` have `app` in place of `wechat` and are therefore written out in full; a change
 * of this prefix passes them by.
 */
const INSTALLATION = "v1/api/wechat/mgmt/deviceSetup/setupWorker/";
/**
 * Differs from the prefix above in its version and in `worker/` for `setupWorker/`, so the two
 * can't be exchanged. Changing and deleting a ticket and checking a serial number go through it,
 * while `getSetupTicket` and `addOrder` have the same path with `app` for `wechat` and are written
 * out.
 */
const TICKETS = "v2/api/wechat/mgmt/deviceSetup/worker/";
/**
 * A whole path and not a prefix, so it has no slash at its end and rows use it as it stands.
 */
const TEMPLATE = "v1/api/app/mgmt/deviceSetup/template/getByUID";

/** Every platform service that takes and gives Protocol Buffers messages. */
// biome-ignore format: a row each
export const services = {
  Login: { url: "UserLogin", encode: QlcsLogInRequestSchema, decode: QlcsLogInResponseSchema, timeout: LOGIN_TIMEOUT },
  getTokenPwd: { url: "v1/api/clientServer/token/login", encode: LoginWithTokenReqSchema, decode: LoginWithTokenRespSchema },

  getCarTree: { url: "GetUserGroupsInfo", encode: GetUserTreeNodesRequestSchema, decode: GetUserTreeNodesResponseSchema },
  getCarTree1: { url: "GetUserDevicesTree", encode: HttpUserInfoSchema, decode: DevicesAndGroupsMessageSchema },
  getTreeInfo: { url: "SearchTreeData", encode: GetOneDeviceTreeNodesRequestSchema, decode: GetUserTreeNodesResponseSchema },
  getTreeNodeChildData: { url: "GetTreeNodeAllDevices", encode: GetTreeNodeAllDevicesRequestSchema, decode: GetTreeNodeAllDevicesResponseSchema },
  deviceCurd: { url: "DeviceCurd", encode: DeviceCurdRequestSchema, decode: CurdResponseSchema },
  addDeviceBySn: { url: "AddDeviceBySn", encode: AddDeviceBySnRequestSchema, decode: QlcsErrorRequestSchema },

  searchDevice: { url: "SearchDeviceNameIdInfo", encode: SearchDeviceIdAndCarNumberRequestSchema, decode: SearchDeviceIdAndCarNumberResponseSchema },
  searchDevicesByCondition: { url: "SearchDevicesByCondition", encode: SearchDevicesByConditionRequestSchema, decode: SearchDevicesByConditionResponseSchema },
  SearchDevicesBySn: { url: "SearchDevicesBySn", encode: SearchDevicesBySnRequestSchema, decode: SearchDevicesByConditionResponseSchema },
  validSnQuery: { url: `${TICKETS}validateSnReq`, encode: ValidateSnReqSchema, decode: DeviceAttributeSchema },
  getDeviceDetail: { url: "v1/api/client/tree/device/getNodeInfo", encode: GetDeviceNodeInfoReqSchema, decode: GetDeviceNodeInfoRespSchema },
  getDeviceLastGpsCache: { url: "GetDeviceLastGpsCache", encode: GetDeviceListsMessageRequestSchema, decode: DevicesLastGpsResponseSchema },
  getDevicesAttribute: { url: "GetDevicesAttribute", urlEnum: "ReqServerUserManage", encode: GetDeviceListsMessageRequestSchema, decode: DevicesAttributeResponseSchema },
  searchDeviceFullGps: { url: "SearchDeviceFullGPS", urlEnum: "ReqServerPlaybackGps", encode: SearchGPS_sSchema, decode: SearchFullGpsRespSchema },

  closeVideoStream: { url: "StopPreviewDeviceVideo", encode: StopPreviewDeviceVideoRequestSchema, decode: SetGeneralResponseSchema },
  stopVoip: { url: "StopVoip", encode: StopVoipRequestSchema, decode: SetGeneralResponseSchema },
  startPreviewDeviceVideoV2: { url: "StartPreviewDeviceVideoV2", urlEnum: "ReqServerUserManage", encode: StartPreviewDeviceVideoRequestSchema, decode: StartPreviewDeviceVideoResponseSchema },
  stopPreviewDeviceVideoV2: { url: "StopPreviewDeviceVideoV2", urlEnum: "ReqServerUserManage", encode: StopPreviewDeviceVideoRequestSchema, decode: SetGeneralResponseSchema },
  startVoip: { url: "StartVoip", urlEnum: "ReqServerUserManage", encode: StartVoipRequestSchema, decode: StartVoipResponseSchema },
  startPlayBackDeviceVideo: { url: "StartPlayBackDeviceVideo", urlEnum: "ReqServerUserManage", encode: StartPlayBackVideoRequestSchema, decode: StartPreviewDeviceVideoResponseSchema },
  controlPlayBackDeviceVideo: { url: "ControlPlayBackDeviceVideo", urlEnum: "ReqServerUserManage", encode: ControlPlayBackVideoRequestSchema, decode: SetGeneralResponseSchema },
  searchDeviceMediaFileList: { url: "SearchDeviceMediaFileList", urlEnum: "ReqServerUserManage", encode: GetMediaFilelistRequestSchema, decode: GetMediaFilelistResponseSchema },
  searchStoreServerMediaFiles: { url: "SearchStoreServerMediaFiles", urlEnum: "ReqServerUserManage", encode: GetMediaFilelistRequestSchema, decode: GetMediaFilelistResponseSchema },
  startDownloadDeviceMediaFileV2: { url: "StartDownloadDeviceMediaFileV2", urlEnum: "ReqServerUserManage", encode: DownloadMediaInfoRequestV2Schema, decode: SetGeneralResponseSchema },
  previewDownloadPicture: { url: "PreviewDownloadPicture", urlEnum: "ReqServerFtpVideo", encode: PreviewDevicePictureRequestSchema, decode: PreviewDevicePictureResponseSchema },
  previewDownloadPictureV2: { url: "PreviewDownloadPictureV2", urlEnum: "ReqServerFtpVideo", encode: PreviewDevicePictureRequestSchema, decode: PreviewDevicePictureResponseSchema },
  searchFtpServerList: { url: "SearchFtpServerList", urlEnum: "ReqServerFtpVideo", encode: SearchFtpServerInfoRequestSchema, decode: SearchFtpServerInfoResponseSchema },
  userLoginQL: { url: "UserLoginQL", urlEnum: "ReqServerFtpVideo", encode: UserLoginRequestSchema, decode: UserLoginResponseSchema },
  searchFtpPictureDays: { url: "SearchFtpPictureDays", urlEnum: "ReqServerFtpVideo", encode: GetUploadFtpPictureDaysRequestSchema, decode: GetUploadFtpPictureDaysResponseSchema },
  searchFtpOneDayPicture: { url: "SearchFtpOneDayPicture", urlEnum: "ReqServerFtpVideo", encode: GetFtpOneDayPicturesRequestSchema, decode: GetFtpOneDayPicturesResponseSchema },
  searchFtpPicturesContent: { url: "SearchFtpPicturesContent", urlEnum: "ReqServerFtpVideo", encode: GetPictureContentsByTimeStampRequestSchema, decode: GetPictureContentsByTimeStampResponseSchema },
  startPlayBackFtpServerFileByWebrtc: { url: "StartPlayBackFtpServerFileByWebrtc", urlEnum: "ReqServerFtpVideo", encode: QlcsPlayBackRequestSchema, decode: QlcsPlayBackResponseSchema },

  installLogin: { url: "v1/api/app/mgmt/deviceSetup/setupWorker/login", urlEnum: "ReqServerFtpVideo", encode: LoginReqSchema, decode: LoginRespSchema },
  getRegister: { url: `${INSTALLATION}register`, urlEnum: "ReqServerFtpVideo", encode: RegisterReqSchema, decode: OperationGeneralRespSchema },
  getCompanyList: { url: `${INSTALLATION}getSetupCompanyPersonally`, urlEnum: "ReqServerFtpVideo", encode: GetTicketReqSchema, decode: GetSetupCompanyRespSchema },
  getNoticePersonally: { url: `${INSTALLATION}getSetupNoticePersonally`, urlEnum: "ReqServerFtpVideo", encode: GetSetupNoticePersonallyReqSchema, decode: GetSetupNoticeRespSchema },
  uploadSingleChunkFile: { url: "v1/api/app/mgmt/deviceSetup/file/uploadSingleChunkFile", urlEnum: "ReqServerFtpVideo", encode: GetTicketReqSchema, decode: MergeChunkRespSchema },

  getSetupTicket: { url: "v2/api/app/mgmt/deviceSetup/worker/getSetupTicket", urlEnum: "ReqServerFtpVideo", encode: GetTicketReqSchema, decode: WorkerGetTicketRespSchema },
  addOrder: { url: "v2/api/app/mgmt/deviceSetup/worker/addSetupTicket", urlEnum: "ReqServerFtpVideo", encode: AddTicketReqSchema, decode: OperationGeneralRespSchema },
  getUpdate: { url: `${TICKETS}updateSetupTicket`, urlEnum: "ReqServerFtpVideo", encode: UpdateTicketReqSchema, decode: OperationGeneralRespSchema },
  getDelete: { url: `${TICKETS}deleteSetupTicket`, urlEnum: "ReqServerFtpVideo", encode: DeleteTicketReqSchema, decode: OperationGeneralRespSchema },
  searchSN: { url: `${TICKETS}validateSnReq`, urlEnum: "ReqServerFtpVideo", encode: ValidateSnReqSchema, decode: DeviceAttributeSchema },
  getTemplate: { url: TEMPLATE, urlEnum: "ReqServerFtpVideo", encode: GetTemplateByUidReqSchema, decode: TemplateSchema },
  getQueryMode: { url: TEMPLATE, urlEnum: "ReqServerFtpVideo", encode: GetTemplateByUidReqSchema, decode: TemplateSchema },
  getPersonally: { url: `${INSTALLATION}getPersonally`, urlEnum: "ReqServerFtpVideo", encode: UpdateSetupWorkerPersonallyReqSchema, decode: SetupWorkerSchema },
  getUpdatePersonally: { url: `${INSTALLATION}updatePersonally`, urlEnum: "ReqServerFtpVideo", encode: UpdateSetupWorkerPersonallyReqSchema, decode: OperationGeneralRespSchema },
  companyApplicationAdd: { url: `${INSTALLATION}companyApplication/add`, urlEnum: "ReqServerFtpVideo", encode: AddCompanyApplicationReqSchema, decode: OperationGeneralRespSchema },
  getCompanyApp: { url: `${INSTALLATION}companyApplication/getPersonally`, urlEnum: "ReqServerFtpVideo", encode: CheckChunkReqSchema, decode: GetCompanyApplicationRespSchema },
  getCompany: { url: "v1/api/app/mgmt/deviceSetup/setupWorker/getSetupCompanyPersonally", urlEnum: "ReqServerFtpVideo", encode: EmptySchema, decode: GetSetupCompanyRespSchema },
  getOrderList: { url: "v1/api/app/mgmt/deviceSetup/setupWorker/getSetupNoticePersonally", urlEnum: "ReqServerFtpVideo", encode: GetSetupNoticePersonallyReqSchema, decode: GetSetupNoticeRespSchema },
} as const satisfies Record<string, ApiDescriptor>;

/** The media services that take and give JSON, all on the server for user management. */
export const mediaJsonServices = {
  previewVideo: "api/v1/media/previewVideo",
  closePreviewVideo: "api/v1/media/closePreviewVideo",
  playback: "api/v1/media/playback",
  createDownloadTask: "api/v1/media/createDownloadTask",
  getDownloadStatus: "api/v1/media/getDownloadStatus",
  stopDownloadTask: "api/v1/media/stopDownloadTask",
} as const;
