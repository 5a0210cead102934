/*
 * Looks a key up in the start address at each call.
 */
import { readOnlineQuery } from "../../protocol/startQuery.ts";
import { startAddress } from "../../ui/phone.ts";

export const getUrlQuery = (key: string) => readOnlineQuery(startAddress(), key);
