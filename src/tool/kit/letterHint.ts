import { lostLetter } from "../../protocol/recorder/gbk.ts";
import { isOnWifi } from "../startQuery.ts";
import { t } from "../texts.ts";

/** Names the first letter of a text that the recorder's Wi-Fi can't carry. */
export function letterHint(text: string): string | undefined {
  const letter = isOnWifi() ? lostLetter(text) : undefined;
  return letter && t("settingsIP.letterError", { letter });
}
