import { phone } from "../../phone/phone.ts";
import { untilSent } from "../../platform/untilSent.ts";
import { servicesFor } from "./connection.ts";
import { useUserStore } from "./userStore.ts";

type Services = ReturnType<typeof servicesFor>;
type Purpose = "login" | "question" | "change";

/**
 * Calls a service for the user who is logged in now. Once another one logs in, the call never settles, neither well nor
 * badly: nothing else may wait for it.
 */
async function call(
  purpose: Purpose,
  ask: (services: Services) => Promise<unknown>,
  isRepeated = false,
): Promise<unknown> {
  const user = useUserStore();
  const { account } = user;
  const isOutdated = () => account !== undefined && account !== user.account;
  if (user.coming && purpose !== "login") await user.settled();
  if (isOutdated()) return new Promise(() => {});
  // Sent without a session it would be refused, after its page has given up.
  if (user.coming && purpose === "change")
    throw Object.assign(new Error("There is no session yet"), { isUnsent: true });

  const { httpUserInfo } = user;
  let hasExpired = false;
  const services = servicesFor(user, {
    http: purpose === "question" ? untilSent(phone.network) : phone.network,
    onExpired() {
      hasExpired = true;
    },
  });
  const reply = ask(services);
  await reply.catch(() => {});
  if (hasExpired && purpose !== "login" && !isRepeated) {
    user.replaceSession(httpUserInfo);
    // A change is never sent twice.
    if (purpose === "question") {
      await user.settled();
      if (user.token && !isOutdated()) return call(purpose, ask, true);
    }
  }
  return isOutdated() ? new Promise(() => {}) : reply;
}

const servicesWith = (purpose: Purpose) =>
  new Proxy({} as Services, {
    get:
      (_, name) =>
      (...request: unknown[]) =>
        call(purpose, (services) => Reflect.get(services, name)(...request)),
  });

/** They open a session, or need none. */
export const {
  getTokenPwd,
  getRegister,
  // No application imports these.
  Login,
  installLogin,
} = servicesWith("login");

export const {
  getCarTree,
  getTreeInfo,
  getTreeNodeChildData,
  searchDevicesByCondition,
  getDeviceDetail,
  getDeviceLastGpsCache,
  getCompanyList,
  getNoticePersonally,
  getSetupTicket,
  searchSN,
  getTemplate,
  getQueryMode,
  getPersonally,
  getCompanyApp,
  getInfo,
  // No application imports these.
  getCarTree1,
  validSnQuery,
  searchDevice,
  SearchDevicesBySn,
  getCompany,
  getOrderList,
  getUserInfo,
} = servicesWith("question");

export const {
  // Only `web/liveStops.ts` repeats these two, which knows whether the stream has been asked for again.
  closeVideoStream,
  stopVoip,
  addOrder,
  getUpdate,
  getDelete,
  getUpdatePersonally,
  companyApplicationAdd,
  uploadSingleChunkFile,
  setUserInfo,
  createDriver,
  uploadDriverImage,
} = servicesWith("change");
