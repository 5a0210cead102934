import { setting } from "../kit/command.ts";

/** How the recorder's screen is split when it starts, in the recorder's codes. */
export interface ScreenMode {
  modes: string[];
  /** The chosen one of the modes. */
  activeChannelStyle: string;
  showChannels: string[];
  /** A place in `showChannels`, counted from 1; "0" for none. */
  channel: string;
  /** The intervals on offer are the digits of a text. */
  polls: string;
  poll: string;
  delays: string;
  delay: string;
}

/** The modes with one large window, whose channel can be chosen. */
export const selectChannel = ["0", "2", "3"];

/** Only newer firmware reports its intervals; without them they stay as they were `before`. */
export function readScreenMode(fields: string[], version: number, before?: ScreenMode): ScreenMode | undefined {
  const [modes = "", activeChannelStyle, channels = "", channel] = fields;
  if (!activeChannelStyle || channel === undefined) return undefined;
  const showChannels = channels.split("*").filter(Boolean);
  const [polls = "", poll = "", delays = "", delay = ""] =
    version > 30 && fields.length >= 8 ? fields.slice(4) : [before?.polls, before?.poll, before?.delays, before?.delay];
  const place = showChannels[Number(channel) - 1] === undefined ? 0 : Number(channel);
  return {
    modes: modes.split("*"),
    activeChannelStyle,
    showChannels,
    channel: String(place),
    polls,
    poll,
    delays,
    delay,
  };
}

export const hasIntervals = ({ polls, poll, delays, delay }: ScreenMode) => Boolean(polls || poll || delays || delay);

export const screenModeSetting = (screen: ScreenMode) =>
  setting("$SCREENMODE", [
    screen.activeChannelStyle,
    screen.channel,
    ...(hasIntervals(screen) ? [screen.poll, screen.delay] : []),
  ]);

/** Which channel each window of a mode shows, as places in the list of channel names. */
export interface ChannelOrder {
  name: string;
  mode: string;
  chnsModeList: string[];
}

export const readChannelOrders = (fields: string[]): ChannelOrder[] =>
  fields.flatMap((field) => {
    const [name = "", mode = "", ...chnsModeList] = field.split("*");
    return chnsModeList.length > 0 ? { name, mode, chnsModeList } : [];
  });

export const channelOrderSetting = ({ name, mode, chnsModeList }: ChannelOrder) =>
  setting("$PREVIEWMULTI", [[name.toLowerCase(), mode, ...chnsModeList]]);

/** The last entry of "$SWITCHCHN" is polling, which no window can show. */
export const readChannelNames = (fields: string[]) => fields.slice(0, -1).map((field) => field.split("*")[1] ?? "");

/** Every channel but the first, which is none, may stand in one window only. */
export function isOccupied(windows: string[], window: number, channel: number) {
  const shown = windows.map(Number);
  return channel > 0 && shown[window] !== channel && shown.includes(channel);
}
