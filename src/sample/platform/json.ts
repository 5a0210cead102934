import { randomUUID } from "node:crypto";
import { groups } from "./fleet.ts";
import type { SampleUser } from "./users.ts";

/** The services with JSON, by their path. Each gives the reply's `data`; without one the record was not found. */
export const jsonAnswers: Record<string, (request: Record<string, unknown>, user: SampleUser) => object | undefined> = {
  "api/v1/user/info": (_, { userId, userName, permissionIds, style }) => ({ userId, userName, permissionIds, style }),
  // The whole record comes back, but its look is all that users may change.
  "api/v1/user/updateInfo": ({ style }, user) => Object.assign(user, { style }) && {},
  "api/v1/organization/getInfo": ({ name }) => groups.find(({ text }) => text === name),
  "api/v1/driver/create": () => ({}),
  "upload/driver/images": ({ image }) => (image instanceof File ? { imageId: randomUUID() } : undefined),
};
