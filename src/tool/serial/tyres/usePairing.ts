import { showLoadingToast, showToast } from "vant";
import { choices, textOf } from "../../kit/rows/choices.ts";
import { useDevicePage } from "../../kit/useDevicePage.ts";
import { list } from "../../texts.ts";

const search = "$SEARCHTPMSSENSORV31";
const poll = "$TPMSSENSORPAIRSTATEV31";

/**
 * Gives the function that pairs a sensor and follows the pairing to its end. A new search takes the place of a running
 * one; refusing it would leave the button dead after one lost reply.
 */
export function usePairing(): (sensor: string) => void {
  let isPairing = false;
  let stopPoll = () => {};

  function sensorStatus() {
    stopPoll();
    if (isPairing) page.send(poll);
  }

  function tipsSensorStatus([state = ""]: string[]) {
    if (!isPairing) return;
    stopPoll();
    const text = textOf(choices(list("TyrepressureDerails.sensorCode")), state);
    isPairing = state !== "2" && state !== "3";
    if (!isPairing) return showToast(text);
    showLoadingToast(text);
    stopPoll = page.later(1500, sensorStatus);
  }

  const page = useDevicePage({
    replies: { [search]: sensorStatus, [poll]: tipsSensorStatus },
  });

  return (sensor) => {
    stopPoll();
    isPairing = true;
    page.send(`${search},${sensor}`);
  };
}
