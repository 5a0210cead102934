/*
 * Builds the commands that query and set the switches of an AI function, and reads the reply in
 * between.
 */
import { setting } from "../../kit/command.ts";
import { boxCount } from "../../kit/masks.ts";

/** The switches of a whole AI function, and how many cameras, platforms and outputs its alarms can choose from. */
export interface AiControlParams {
  enable: boolean;
  voice: boolean;
  track: boolean;
  videoChn: number;
  platChn: number;
  ioChn: number;
}

export const initialControl = (): AiControlParams => ({
  enable: false,
  voice: false,
  track: false,
  videoChn: 8,
  platChn: 5,
  ioChn: 4,
});

export const controlQuery = (type: string) => `$SIMPLIFYAICTRLPARAMGET,${type}`;

export function readControl(fields: string[]): AiControlParams | undefined {
  // The type and six values make seven fields; a shorter reply counts as unread instead of being
  // filled with defaults. In a full one, any switch value but "0" means on.
  if (fields.length < 7) return undefined;
  const [, enable, voice, track, videoChn, platChn, ioChn] = fields;
  return {
    enable: enable !== "0",
    voice: voice !== "0",
    track: track !== "0",
    videoChn: boxCount(videoChn),
    platChn: boxCount(platChn),
    ioChn: boxCount(ioChn),
  };
}

/**
 * The three counts come from the recorder and aren't sent back.
 */
export const controlSetting = (type: string, { enable, voice, track }: AiControlParams) =>
  setting("$SIMPLIFYAICTRLPARAMSET", [type, enable, voice, track]);
