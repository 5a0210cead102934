import type { SetupTicketEntry, TemplateField } from "../../protocol/platform/gen/installation_pb.ts";
import type { Fields } from "../../protocol/platform/messages.ts";
import { t } from "../texts.ts";

type Entry = Fields<SetupTicketEntry>;

/** A field of an order's template with what the installer has filled in. */
export interface Answer extends Fields<TemplateField> {
  /** The text; of a picture field only what can't be read as a list of pictures. */
  value: string;
  /** The names under which the platform has stored the pictures. */
  image: string[];
  /** How many pictures are on their way to the platform. */
  uploading: number;
}

/** Every other kind of field holds pictures. */
export const isText = ({ type }: { type: number }) => type === 1;

/** A ticket's entries belong to the fields by their position. */
export function toAnswers(fields: Fields<TemplateField>[], entries: Entry[] = []): Answer[] {
  return fields.map((field, position) => {
    const value = entries[position]?.value ?? "";
    const image = isText(field) ? undefined : pictureNames(value);
    return { ...field, value: image ? "" : value, image: image ?? [], uploading: 0 };
  });
}

function pictureNames(value: string): string[] | undefined {
  try {
    const names = JSON.parse(value);
    return names.every((name: unknown) => typeof name === "string") ? names : undefined;
  } catch {
    return undefined;
  }
}

export const toEntries = (answers: Answer[]): Entry[] =>
  answers.map(({ fid, type, value, image }) => ({
    fid,
    type,
    value: isText({ type }) || (value && image.length === 0) ? value : JSON.stringify(image),
  }));

/** How many pictures a field holds. The platform may leave its limit out, or set it below the least number. */
export const mostPictures = ({ numberLower, numberUpper }: Pick<Answer, "numberLower" | "numberUpper">) =>
  Math.max(numberLower, numberUpper, 1);

/** Why answers can't be sent yet: a picture is on its way, or a required answer doesn't meet its field. */
export function faultOf(answers: Answer[]): string | undefined {
  if (answers.some(({ uploading }) => uploading)) return t("driver.lang4");
  for (const answer of answers.filter(({ isMust }) => isMust)) {
    const { name, value, image, numberLower, numberUpper } = answer;
    const most = mostPictures(answer);
    if (isText(answer) && !value) return t("workOrder.empty", { name });
    if (image.length < numberLower) return t("workOrder.tooFew", { name, count: numberLower });
    if (numberUpper && image.length > most) return t("workOrder.tooMany", { name, count: most });
  }
}
