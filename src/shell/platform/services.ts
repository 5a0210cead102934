import { servicesFor } from "./connection.ts";
import { useUserStore } from "./userStore.ts";

type Services = ReturnType<typeof servicesFor>;

/** They open a session, or need none. */
const OPEN: (string | symbol)[] = ["Login", "getTokenPwd", "installLogin", "getRegister"] satisfies (keyof Services)[];

/** Every service of the platform, for the user who is logged in when it is called. A login that is under way is waited for. */
export const {
  Login,
  getTokenPwd,
  getCarTree,
  getCarTree1,
  validSnQuery,
  getTreeInfo,
  getTreeNodeChildData,
  searchDevice,
  searchDevicesByCondition,
  SearchDevicesBySn,
  getDeviceDetail,
  getDeviceLastGpsCache,
  closeVideoStream,
  stopVoip,
  installLogin,
  getRegister,
  getCompanyList,
  getNoticePersonally,
  getSetupTicket,
  addOrder,
  getUpdate,
  getDelete,
  searchSN,
  getTemplate,
  getQueryMode,
  getPersonally,
  getUpdatePersonally,
  companyApplicationAdd,
  getCompanyApp,
  getCompany,
  getOrderList,
  uploadSingleChunkFile,
  getUserInfo,
  setUserInfo,
  getInfo,
  createDriver,
  uploadDriverImage,
} = new Proxy({} as Services, {
  get:
    (_, name) =>
    async (...request: unknown[]) => {
      const user = useUserStore();
      const { account } = user;
      // What one user has asked for is nothing for the next.
      const isOutdated = () => account !== undefined && account !== user.account;
      if (user.coming && !OPEN.includes(name)) await user.settled();
      if (isOutdated()) return new Promise(() => {});
      const reply = Reflect.get(servicesFor(user), name)(...request) as Promise<unknown>;
      await reply.catch(() => {});
      return isOutdated() ? new Promise(() => {}) : reply;
    },
});
