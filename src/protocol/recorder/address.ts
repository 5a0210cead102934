/** Where every recorder waits in its own network. */
export const WIFI_IP = "192.168.161.1";
export const LINK_PORT = 8640;
