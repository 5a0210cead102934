import { samplePlatform } from "../../ui/samplePlatform.ts";

const env = import.meta.env;
const sample = samplePlatform();
const sampleServer = sample.ip ? `http://${sample.ip}:${sample.port}` : "";

/** The server of the page's first address and of the picture-upload request. */
export const testServer: string = env.VITE_PROTO_TEST_SERVER || sampleServer;
/** The access guid of the picture-upload request. */
export const secondGuid: string = env.VITE_PROTO_TEST_SECOND_GUID ?? "";

/** The base addresses and the built-in user. An empty address is the page's own. */
export const configApiBase = () => ({
  apiBase: {
    url: "",
    url2: (env.VITE_PROTO_TEST_SECOND_SERVER || sampleServer) as string,
    userName: "superman",
    userGuid: (env.VITE_PROTO_TEST_GUID ?? "") as string,
  },
});
