/*
 * Serves installers: they file tickets against installation orders, upload pictures, apply to
 * companies and edit their account. Each handler gets the decoded request and the logged-in user,
 * checks what it needs, and only then changes the platform's records, so a refusal leaves them as
 * they were. Refusals are thrown with a code from any depth of helper. The record lists are shared
 * with the platform, so they are changed in place and never replaced.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { type Ticket, TicketSchema } from "../../protocol/platform/gen/installation_pb.ts";
import { type Answers, type InstallationName, type Platform, Refused } from "./answers.ts";
import { groups, isUnder } from "./fleet.ts";
import { application, companies, FAILED, notices, now, PASSED, templates, WAITING } from "./installationRecords.ts";
import type { SampleUser } from "./users.ts";

/**
 * Also the answer to an order that is unknown or another company's, an upload without a file, and
 * an attempt to edit another account.
 */
const EMPTY_FIELD = 10006;
const NO_SN = 10531;
const NO_TICKET = 10542;
const FILED_ALREADY = 10543;
const NOT_MODIFIABLE = 10544;
const NO_COMPANY = 10556;
const NO_TEMPLATE = 10558;
const APPLIED_ALREADY = 10559;
const JOINED_ALREADY = 10560;
const ORDER_USED_UP = 10562;

const done = { success: true };

/**
 * The declared never lets TypeScript rule out the missing value after a call, as with the order in
 * addOrder.
 */
function refuse(code: number): never {
  throw new Refused(code);
}

/**
 * The direct comparison is needed for companies outside the group tree, such as 1024. Otherwise
 * membership reaches downwards: group 1 also works for company 2, but group 2 doesn't work for
 * company 1.
 */
const worksFor = (user: SampleUser, companyId: number) =>
  user.group === companyId ||
  isUnder(
    groups.find(({ id }) => id === companyId),
    user.group,
  );

/** The installation service: tickets with their templates and pictures, companies, and the installer's account. */
export function installationAnswers({ records }: Platform): Answers<InstallationName, [user: SampleUser]> {
  const { tickets, applications, pictures } = records;
  // Tickets are tied to the user name, applications to the user id.
  const ticketsOf = (user: SampleUser) => tickets.filter(({ creator }) => creator === user.userName);
  const applicationsOf = (user: SampleUser) => applications.filter(({ userId }) => userId === user.userId);
  const orderOf = (uid: string) => notices.find(({ notice }) => notice.uid === uid);

  function modifiable(user: SampleUser, wanted: string): Ticket {
    // Ownership is tested first, so another installer's ticket is reported as missing, not as
    // locked.
    const ticket = ticketsOf(user).find(({ uid }) => uid === wanted) ?? refuse(NO_TICKET);
    return ticket.modifiable ? ticket : refuse(NOT_MODIFIABLE);
  }

  function checkVehicle({ sn, plateNumber }: { sn: string; plateNumber: string }, own?: Ticket) {
    if (!sn || !plateNumber) refuse(NO_SN);
    // A serial number may stand on one ticket only, whoever filed it. An update passes its own
    // ticket, so that it can keep its number.
    if (tickets.some((ticket) => ticket !== own && ticket.sn === sn)) refuse(FILED_ALREADY);
  }

  const getCompany = (_: unknown, user: SampleUser) => ({
    setupCompanyList: companies.filter(({ id }) => worksFor(user, id)),
  });
  const getOrderList = ({ companyId }: { companyId: number }, user: SampleUser) => ({
    setupNoticeList: notices
      .filter((order) => order.companyId === companyId && worksFor(user, companyId))
      .map(({ notice }) => notice),
  });
  const getTemplate = (request: { uid: string }) =>
    templates.find(({ uid }) => uid === request.uid) ?? refuse(NO_TEMPLATE);

  return {
    getCompany,
    getCompanyList: getCompany,
    getOrderList,
    getNoticePersonally: getOrderList,
    getTemplate,
    getQueryMode: getTemplate,

    // Fields left out arrive as "" or 0, and both mean no filter: every serial number includes "".
    getSetupTicket({ snOrPlateNumber, companyId, setupNoticeUid, state }, user) {
      const found = ticketsOf(user)
        .filter(({ sn, plateNumber }) => sn.includes(snOrPlateNumber) || plateNumber.includes(snOrPlateNumber))
        .filter((ticket) => !companyId || orderOf(ticket.setupNoticeUid)?.companyId === companyId)
        .filter((ticket) => !setupNoticeUid || ticket.setupNoticeUid === setupNoticeUid);
      // The counts ignore the requested state, so that they stay the same whichever state is
      // listed. State 0 lists all.
      const inState = (wanted: number) => found.filter(({ result }) => !wanted || result === wanted);
      return {
        // Of all tickets: a reply of nothing but zeros would have no bytes, and tell the list nothing.
        total: tickets.length,
        all: found.length,
        ongoing: inState(WAITING).length,
        pass: inState(PASSED).length,
        fail: inState(FAILED).length,
        tickets: inState(state),
      };
    },
    addOrder({ $typeName, ...request }, user) {
      checkVehicle(request);
      const order = orderOf(request.setupNoticeUid);
      if (!order || !worksFor(user, order.companyId)) refuse(EMPTY_FIELD);
      const { uid, name, number } = order.notice;
      // Tickets of all installers count, whatever their result. With a number of 20, the twentieth
      // is still taken and the next refused.
      if (tickets.filter(({ setupNoticeUid }) => setupNoticeUid === uid).length >= number) refuse(ORDER_USED_UP);
      const filed = { uid: randomUUID(), creator: user.userName, createAt: now(), updateAt: now() };
      // Goes to the front to keep the list newest first. The generated fields are spread after the
      // request, so a request can't choose its own uid or creator.
      tickets.unshift(
        create(TicketSchema, { ...request, ...filed, rawNoticeName: name, result: WAITING, modifiable: true }),
      );
      return done;
    },
    // The type name is left out because the assignment would otherwise overwrite the ticket's own
    // with that of the request.
    getUpdate({ $typeName, ...request }, user) {
      const ticket = modifiable(user, request.uid);
      checkVehicle(request, ticket);
      // A changed ticket has to be judged again, so its result goes back to waiting and the
      // earlier verdict is dropped.
      Object.assign(ticket, request, { updateAt: now(), result: WAITING, auditor: undefined });
      return done;
    },
    getDelete({ uid }, user) {
      // The lookup returns the very object in the list or throws, so the index is never -1, which
      // would remove the last ticket.
      tickets.splice(tickets.indexOf(modifiable(user, uid)), 1);
      return done;
    },
    uploadSingleChunkFile({ hash, file }) {
      const fileName = `${hash}.jpg`;
      // The refusal is thrown while the arguments are evaluated, before anything is stored. A
      // second upload with the same hash replaces the first.
      pictures.set(fileName, file instanceof Blob ? file : refuse(EMPTY_FIELD));
      return { fileName };
    },

    getCompanyApp(_, user) {
      const inState = (state: number) => applicationsOf(user).filter(({ auditState }) => auditState === state);
      return { wait: inState(WAITING), pass: inState(PASSED), fail: inState(FAILED) };
    },
    companyApplicationAdd({ companyId }, user) {
      if (!companies.some(({ id }) => id === companyId)) refuse(NO_COMPANY);
      if (worksFor(user, companyId)) refuse(JOINED_ALREADY);
      // Only a waiting application blocks a new one; after a rejection the installer can apply
      // again.
      const waiting = applicationsOf(user).filter(({ auditState }) => auditState === WAITING);
      if (waiting.some((known) => known.companyId === companyId)) refuse(APPLIED_ALREADY);
      applications.unshift(application(user, companyId, WAITING));
      return done;
    },

    // Picks the fields one by one, which keeps the digest out of the reply.
    getPersonally: (_, { userId, userName, realName, phoneNumber }) => ({
      id: userId,
      userName,
      realName,
      phoneNumber,
    }),
    getUpdatePersonally({ id, realName, phoneNumber, password }, user) {
      if (id !== user.userId || !realName || !phoneNumber) refuse(EMPTY_FIELD);
      // Lower case because digests are compared as text. An empty password is falsy and keeps the
      // old digest.
      Object.assign(user, { realName, phoneNumber, digest: password.toLowerCase() || user.digest });
      return done;
    },
  };
}
