import { randomUUID } from "node:crypto";
import type { Platform } from "./answers.ts";
import { groups } from "./fleet.ts";
import type { SampleUser } from "./users.ts";

type Answer = (request: Record<string, unknown>, user: SampleUser, platform: Platform) => object | undefined;

/** The services with JSON, by their path. Each gives the reply's `data`; without one the record was not found. */
export const jsonAnswers: Record<string, Answer> = {
  "api/v1/user/info": (_, { userId, userName, permissionIds, style }) => ({ userId, userName, permissionIds, style }),
  // The whole record comes back, but its look is all that users may change.
  "api/v1/user/updateInfo": ({ style }, user) => Object.assign(user, { style }) && {},
  "api/v1/organization/getInfo": ({ name }) =>
    groups.map((group) => ({ ...group, name: group.text })).find((group) => group.name === name),
  "api/v1/driver/create"(driver, _, { records }) {
    const isKnown = records.pictures.has(String(driver.imageId)) && groups.some(({ id }) => id === driver.companyId);
    return isKnown ? { id: records.drivers.push(driver) } : undefined;
  },
  "upload/driver/images"({ image }, _, { records }) {
    if (!(image instanceof File)) return undefined;
    const imageId = randomUUID();
    records.pictures.set(imageId, image);
    return { imageId };
  },
};
