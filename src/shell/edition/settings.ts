import { samplePlatform } from "../../ui/samplePlatform.ts";

const env = import.meta.env;

const sample = samplePlatform();

/** What a build is given from outside: secrets and addresses. Their values stand in the file .env. */
export const settings = {
  wifiPassword: env.VITE_WIFI_PASSWORD ?? "",
  testUsername: env.VITE_TEST_USERNAME ?? "",
  testPassword: env.VITE_TEST_PASSWORD ?? "",
  platformName: env.VITE_PLATFORM_NAME ?? "",
  platformAddress: env.VITE_PLATFORM_ADDRESS || sample.ip || "",
  /** The one port of all services, while the sample platform stands in for the default server. */
  samplePort: env.VITE_PLATFORM_ADDRESS ? undefined : sample.port,
  samplePlatform: sample,
  serverList: (env.VITE_SERVER_LIST ?? "").split(",") as string[],
  appid: env.VITE_APP_ID ?? "",
  storePage: env.VITE_STORE_PAGE ?? "",
  lanTestServer: env.VITE_LAN_TEST_SERVER ?? "",
};
