import { useAppStore } from "../edition/appStore.ts";
import { isPermissionAndOption } from "../edition/permits.ts";
import { useUserStore } from "../platform/userStore.ts";

/** Whether the edition and the user's permits allow a way of choosing a vehicle. */
export const offers = (funcId: string) =>
  isPermissionAndOption(funcId, useUserStore().permitInfo, useAppStore().window.customAppInfo.commonOpen);
