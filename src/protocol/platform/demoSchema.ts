import { create, createFileRegistry, type DescMessage } from "@bufbuild/protobuf";
import {
  FileDescriptorProtoSchema,
  FieldDescriptorProto_Label as Label,
  FieldDescriptorProto_Type as Type,
} from "@bufbuild/protobuf/wkt";
import parser from "protocol-buffers-schema";

/* A schema that is made at run time of a record's own types. Its outer message is called "Demo". */

/** The definitions of what is nested in a record, and the record's own field lines. */
export interface DemoParts {
  msgArr: string[];
  message: string;
}

export const demoText = ({ msgArr, message }: DemoParts) => `${msgArr.join(" ")} message Demo { ${message}}`;

export const upperFirst = (name: string) => name.charAt(0).toUpperCase() + name.slice(1);

function randCode(): string {
  const letters = Array.from({ length: 10 }, () => 97 + Math.floor(Math.random() * 26));
  return upperFirst(String.fromCharCode(...letters));
}

/** A new name for the message of a list's elements. */
export const elementName = () => `Ass${randCode()}`;

const scalars = new Map<string, Type>([
  ["uint32", Type.UINT32],
  ["string", Type.STRING],
  ["bool", Type.BOOL],
]);

/** In the older syntax a field that is set is written, also when it is zero. `packed` is for lists of numbers. */
export function compileDemo(parts: DemoParts, { packed = false } = {}): DescMessage {
  const messageType = parser.parse(demoText(parts)).messages.map(({ name, fields }) => ({
    name,
    field: fields.map(({ name, tag, type, repeated }) => ({
      // The library would take the names a_b and aB for one.
      name: `field${tag}_${name}`,
      jsonName: name,
      number: tag,
      label: repeated ? Label.REPEATED : Label.OPTIONAL,
      type: scalars.get(type) ?? Type.MESSAGE,
      typeName: `.${type}`,
      options: { packed },
    })),
  }));
  const file = create(FileDescriptorProtoSchema, { name: "demo.proto", syntax: "proto2", messageType });
  return createFileRegistry(file, () => undefined).getMessage("Demo") as DescMessage;
}
