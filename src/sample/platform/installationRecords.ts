/*
 * Holds what the installation service starts from: companies, ticket templates and orders, which
 * are constants, and the tickets, applications and pictures that change while the platform runs.
 * The latter are made afresh by each call of createRecords, from the users and vehicles passed to
 * it. The parts refer to each other by id, so a ticket's order, template, fields and picture names
 * have to match entries defined here.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import {
  type CompanyApplication,
  CompanyApplicationSchema,
  SetupNoticeSchema,
  TemplateSchema,
  type Ticket,
  TicketSchema,
} from "../../protocol/platform/gen/installation_pb.ts";
import { snapshots } from "../recorder/snapshots.ts";
import { fleets, groups, type Vehicle } from "./fleet.ts";
import type { SampleUser } from "./users.ts";

/** What a review has come to, of tickets and of applications. */
export const [WAITING, PASSED, FAILED] = [1, 2, 3];
/**
 * The kind of a template field and of the entry that fills it. A picture entry's value is a JSON
 * list of file names, a text entry's the text itself.
 */
const [TEXT, PICTURES] = [1, 2];

/** The fleet's own companies, and two that installers can ask to join. */
export const companies = [
  ...groups.filter(({ groupType }) => !groupType).map(({ id, text }) => ({ id, name: text })),
  { id: 1024, name: "North Fleet Service" },
  { id: 1025, name: "Altai Telematics" },
];

/**
 * The field ids are what ticket entries point to: the tickets created below fill 11 and 12 of the
 * first template. The lower and upper numbers bound how many pictures a field takes.
 */
export const templates = [
  create(TemplateSchema, {
    uid: "t1",
    name: "Recorder",
    fields: [
      { seq: 1, fid: 11, name: "Mounting place", type: TEXT, isMust: true },
      { seq: 2, fid: 12, name: "Installed recorder", type: PICTURES, isMust: true, numberLower: 1, numberUpper: 3 },
      { seq: 3, fid: 13, name: "Notes", type: TEXT },
    ],
  }),
  create(TemplateSchema, {
    uid: "t2",
    name: "Recorder on a tanker",
    fields: [
      { seq: 1, fid: 21, name: "Seal number", type: TEXT, isMust: true },
      { seq: 2, fid: 22, name: "Wiring", type: PICTURES, isMust: true, numberLower: 2, numberUpper: 4 },
    ],
  }),
];

/** One installation order for each fleet. */
export const notices = fleets.map(({ id, parentId, text }) => ({
  companyId: parentId,
  notice: create(SetupNoticeSchema, {
    uid: `notice-${id}`,
    name: text,
    model: "AI-MDVR-4",
    number: 20,
    templateUid: text.endsWith("tankers") ? "t2" : "t1",
  }),
}));

/**
 * Swedish formatting gives year-month-day and a 24-hour time, the same shape as the fixed times
 * below, so the texts also sort by time.
 */
export const now = () => new Date().toLocaleString("sv");

/**
 * The default time is taken anew at each call. The name stays unset for a company that isn't in
 * the list, so callers pass a known id.
 */
export const application = (user: SampleUser, companyId: number, auditState: number, applyAt = now()) =>
  create(CompanyApplicationSchema, {
    userId: user.userId,
    userName: user.userName,
    realName: user.realName,
    companyId,
    companyName: companies.find(({ id }) => id === companyId)?.name,
    auditState,
    applyAt,
  });

/** What installers have filed. Those who work for the whole company start with some of it. */
export function createRecords(users: SampleUser[], vehicles: Vehicle[]) {
  // Group 1 is the top company; users of other groups start with no tickets or applications.
  const installers = users.filter(({ group }) => group === 1);
  // Rejected before passed: the position in this list also sets the vehicle, the picture and the
  // date of a ticket.
  const reviews = [
    { result: FAILED, memo: "The fuse can't be seen on the photo" },
    { result: PASSED, memo: "" },
  ];
  // The second parameter is the index that flatMap passes, counted among the installers only.
  const reviewed = ({ userName }: SampleUser, installer: number) =>
    reviews.map(({ result, memo }, position) => {
      // Gives every ticket a vehicle of its own, since serial numbers may not repeat: the first
      // installer gets 20 and 21, the second 22 and 23. Up to eleven installers stay within the
      // first fleet's 42 vehicles, to which the order belongs.
      const vehicle = vehicles[20 + installer * reviews.length + position];
      return create(TicketSchema, {
        uid: randomUUID(),
        sn: vehicle?.deviceSn,
        plateNumber: vehicle?.deviceName,
        setupTicketEntries: [
          { fid: 11, type: TEXT, value: "Behind the driver's seat" },
          { fid: 12, type: PICTURES, value: JSON.stringify([`sample-${position}.jpg`]) },
        ],
        updateAt: `2024-05-1${7 - position} 14:20:05`,
        result,
        creator: userName,
        auditor: { name: "Aigerim Sadykova", auditAt: "2024-05-20 09:12:40", memo },
        setupNoticeUid: "notice-11",
        rawNoticeName: fleets[0]?.text,
        templateUid: "t1",
        modifiable: result !== PASSED,
      });
    });

  // These collections are handed out themselves, not as copies, so what the services add or remove
  // shows up for every user of the platform.
  return {
    /** Newest first. */
    tickets: installers.flatMap(reviewed) as Ticket[],
    applications: installers.flatMap((user) => [
      application(user, 1, PASSED, "2024-02-05 10:03:17"),
      application(user, 1025, FAILED, "2024-01-22 16:48:52"),
    ]) as CompanyApplication[],
    /** By the name under which they are served. */
    pictures: new Map(snapshots.map((bytes, position) => [`sample-${position}.jpg`, new Blob([bytes])])),
    drivers: [] as Record<string, unknown>[],
  };
}
