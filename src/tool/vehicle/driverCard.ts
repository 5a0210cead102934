import { base64ToBytes } from "../../protocol/bytes.ts";
import { setting } from "../kit/command.ts";
import { pad } from "../kit/numbers.ts";
import { daysInMonth } from "../kit/timeText.ts";

export const cardQuery = "$TXTGET,<EXTIC2";

/** Dates are "2025-3-7". */
export interface DriverCard {
  licence: string;
  licenceDate: string;
  certificate: string;
  certificateDate: string;
  name: string;
  code: string;
  authority: string;
  gender: string;
  /** The number of stars and a word, as the card has it. */
  rating: string;
  /** What the recorder sends behind the nine fields. */
  rest: string[];
}

/** As the card has them, in the order of their texts. */
export const genders = ["男", "女"] as const;
const [MALE, FEMALE] = genders;

export function cardOf(fields: readonly string[]): DriverCard {
  const [licence = "", licenceDate = "", certificate = "", certificateDate = "", name = "", ...more] = fields;
  const [code = "", authority = "", read, rating = "", ...rest] = more;
  const gender = read === MALE ? MALE : FEMALE;
  return { licence, licenceDate, certificate, certificateDate, name, code, authority, gender, rating, rest };
}

const fieldsOf = (card: DriverCard, date: (text: string) => string, rating: string) => [
  card.licence,
  date(card.licenceDate),
  card.certificate,
  date(card.certificateDate),
  card.name,
  card.code,
  card.authority,
  card.gender,
  rating,
];

export const starCount = (rating: string) => Number(rating.replace(/\D/g, " ")) || 0;

const withoutPadding = (reply: string) => reply.replaceAll("\x01", "");

/** Without a card the reply is short. */
export const isCardReply = (reply: string) => withoutPadding(reply).length >= 15;

/** Only a whole record, with its closing mark. */
export function readCard(reply: string): DriverCard | undefined {
  const [record = "", behind] = withoutPadding(reply).split(">;");
  const fields = record.split(",").slice(2);
  return behind !== undefined && fields.length >= 9 ? cardOf(fields) : undefined;
}

/** Years count from 2000. A date without such a year, an empty one too, goes as it stands. */
const shortYear = (date: string) => date.replace(/^[2-9]\d{3}(?=-)/, (year) => String(Number(year) - 2000));

/** Null when a field holds a separator or the closing mark; nothing for a form in which nothing stands. */
export function cardSetting(card: DriverCard): string[] | null {
  if (cacheText(card) === cacheText(cardOf([]))) return [];
  const fields = [...fieldsOf(card, shortYear, card.rating), ...card.rest];
  if (fields.some((value) => value.includes(">"))) return null;
  return setting("$TXTSET,<EXTIC2", fields)?.map((text) => `${text}>`) ?? null;
}

/** The form in which the shell keeps the card that was saved last. */
export const cacheText = (card: DriverCard) => fieldsOf(card, String, String(starCount(card.rating))).join(",");

export const withoutZeros = (date: string) => date.split("-").map(Number).join("-");

/** A day of the calendar as "2025-03-07", else nothing. */
export function calendarDate(text: string): string | undefined {
  const [, year = 0, month = 0, day = 0] = /^(\d{4})-(\d\d?)-(\d\d?)$/.exec(text)?.map(Number) ?? [];
  return day >= 1 && day <= daysInMonth(year, month) ? `${year}-${pad(month, 2)}-${pad(day, 2)}` : undefined;
}

/** The shell's copy, from its Base64; nothing when it holds none. */
export function readCache(icInfo = ""): DriverCard | undefined {
  let text: string;
  try {
    text = new TextDecoder().decode(base64ToBytes(icInfo));
  } catch {
    return undefined;
  }
  if (!text) return undefined;
  const card = cardOf(text.split(","));
  const valid = (date: string) => (calendarDate(date) ? date : "");
  return { ...card, licenceDate: valid(card.licenceDate), certificateDate: valid(card.certificateDate) };
}
