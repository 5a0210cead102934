import { PICTURE_TIME } from "../../recorder/clip.ts";

/** Has pictures sent by their number, the first at once, and catches up after a late tick. Gives its interval. */
export function pace(send: (number: number) => void) {
  const began = performance.now();
  let sent = 0;
  const sendDue = () => {
    while (sent * PICTURE_TIME <= performance.now() - began) send(sent++);
  };
  sendDue();
  return setInterval(sendDue, PICTURE_TIME);
}
