/*
 * Keeps the fields of the login page together with the history and the list of servers they are
 * filled from. `fill` sets them for the current mode, `choose` takes over an entry of the history,
 * and `setServer` moves the form and the last stored login to another server. The rule they share
 * is that a stored password stays with its server: `offered` remembers what was filled in, so that
 * a password typed by the user can be told from it.
 */
import { reactive, ref } from "vue";
import { useAppStore } from "../edition/appStore.ts";
import { APP_TYPE } from "../edition/constants.ts";
import { settings } from "../edition/settings.ts";
import { type PlatformLogin, readLogin, saveLogin } from "../storage/logins.ts";
import { isSameLogin, readHistory, removeFromHistory } from "./history.ts";
import { nameOf, recordServer, type Server, toAddress, toShown } from "./server/servers.ts";

export type LoginForm = ReturnType<typeof useLoginForm>["form"];

/** What the login page's fields hold, as far as possible from earlier logins. */
export function useLoginForm() {
  const app = useAppStore();
  // The later spread wins, so the build's sample platform goes before the account of the custom
  // app.
  const { ip = "", port = "" } = { ...app.window.customAppInfo.account, ...settings.samplePlatform };
  const form = reactive({
    username: "",
    password: "",
    platformType: 1,
    /** The platform server as it is shown. */
    ip: toShown(ip),
    port,
    rememberPassword: false,
  });
  /** The stored password that the form was last filled with. It belongs to its own server. */
  let offered = "";
  const loginHistory = ref<PlatformLogin[]>([]);
  const servers = ref<Server[]>([]);

  function offer(password: string) {
    offered = password;
    form.password = password;
  }
  /** The user's own password at this server; empty unless it is remembered. */
  const rememberedFor = (username: string, server: Server) =>
    loginHistory.value.findLast((login) => login.username === username && nameOf(login) === nameOf(server))?.password ??
    "";

  async function fill() {
    const { appType } = app.window;
    // The recorder's login comes from the settings; history and servers concern the platform only
    // and are left as they are.
    if (appType === APP_TYPE.WIFI_TARVIK) {
      Object.assign(form, { username: "admin", password: settings.wifiPassword });
      return;
    }
    form.username = "";
    offer("");
    const [last, history] = [await readLogin("httpInfo"), await readHistory()];
    // The mode may have been switched during the two reads. The form then belongs to another
    // `fill`, and the platform's values must not overwrite it.
    if (app.window.appType !== appType) return;
    loginHistory.value = history;
    if (last) {
      const { username, platformType, port } = last;
      Object.assign(form, { username, platformType, port, ip: toShown(last.ip) });
      const entry = history.find((login) => isSameLogin(login, last));
      form.rememberPassword = entry?.isRemember ?? false;
      // A last login that is not marked as remembered still fills in name and server, but its
      // password field stays empty.
      if (entry?.isRemember) offer(entry.password);
    }
    servers.value = recordServer(form);
  }

  function choose({ isRemember, ip, ...login }: PlatformLogin) {
    Object.assign(form, { ...login, ip: toShown(ip), rememberPassword: isRemember });
    offer(login.password);
  }

  async function forget(login: PlatformLogin) {
    loginHistory.value = await removeFromHistory(login);
  }

  async function setServer(server: Server) {
    // Has to be worked out before the next line, after which the form already holds the new server
    // and the two would always be equal.
    const isOther = nameOf(server) !== nameOf(form);
    Object.assign(form, server);
    servers.value = recordServer(server);
    // If the form still holds the password it was filled with, that gives way to the one
    // remembered for the new server, or to an empty field. One that the user has typed differs
    // from `offered` and is kept.
    if (isOther && form.password === offered) offer(rememberedFor(form.username, server));
    const last = await readLogin("httpInfo");
    if (!last) return;
    // The stored login moves along to the new server, but its password goes with it only if the
    // server is the same by `nameOf`. Otherwise the one remembered there is stored, or an empty
    // one.
    const password = nameOf(last) === nameOf(server) ? last.password : rememberedFor(last.username, server);
    await saveLogin("httpInfo", { ...last, password, ip: toAddress(server.ip), port: server.port });
  }

  return { form, loginHistory, servers, fill, choose, forget, setServer };
}
