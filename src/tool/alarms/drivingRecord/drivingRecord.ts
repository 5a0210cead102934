export interface OvertimeRecord {
  index: string;
  /** Of the driving licence. */
  number: string;
  startTime: string;
  endTime: string;
}

export interface DrivingRecord {
  /** Vehicle, driver, speed status, print time and parking time. */
  values: string[];
  /** One text for each minute before parking. */
  speeds: string[];
  overtime: OvertimeRecord[];
  /** 0 is ACC off, 1 ACC on. */
  status: number;
}

function dealAllTime(text: string, form: "short" | "long" = "short") {
  const time = /^(\d{4})(\d\d)(\d\d)(\d\d)(\d\d)(\d\d)$/;
  const digits = form === "short" ? `20${text}` : text;
  return time.test(digits) ? digits.replace(time, "$1-$2-$3 $4:$5:$6") : text;
}

const dealSmallTime = (text: string, dayMark: string) => text.replace(/^(\d\d)(\d\d)(\d\d)$/, `$1${dayMark}$2:$3`);

function dealParkTime(item: string, dayMark: string) {
  const [minute = "", speed = ""] = item.split("#");
  return `${dealSmallTime(minute, dayMark)} ${speed}km/h`;
}

function dealOverTime(item: string): OvertimeRecord {
  const [index = "", number = "", start = "", end = ""] = item.split("#");
  return { index, number, startTime: dealAllTime(start, "long"), endTime: dealAllTime(end, "long") };
}

/** The recorder gives its data out only while the vehicle stands. */
export const isMoving = (fields: string[]) => Number(fields.at(-1)) === 1;

export function readDrivingRecord(fields: string[], dayMark: string): DrivingRecord {
  const [printTime = "", parking = "", overtime = "", status = ""] = fields.slice(8);
  const [parkingTime = "", ...minutes] = parking.split("^");
  const identity = Array.from({ length: 8 }, (_, position) => fields[position] ?? "");
  return {
    values: [...identity, dealAllTime(printTime), dealAllTime(parkingTime)],
    speeds: minutes.map((item) => dealParkTime(item, dayMark)),
    overtime: overtime ? overtime.split("^").map(dealOverTime) : [],
    status: Number.parseInt(status, 10),
  };
}
