/*
 * Checks how dial-up replies are read and written back. A reply's third group holds a switch,
 * number, access point, user, password and MTU, parted by ^^ in $DIALV31 and by a star in $DIAL; a
 * setting lists the same values with commas. Values that can't be told apart or written without
 * doubt must give null, not a wrong setting.
 */
import { expect, test } from "vitest";
import { parseCommand } from "../kit/command.ts";
import { dialUpSetting, readDialUp, withDefaults } from "./dialUp.ts";

const read = (text: string) => {
  const { name, fields } = parseCommand(text);
  const dial = readDialUp(name, fields);
  if (!dial) throw new Error(`not read: ${text}`);
  return { name, dial };
};

// In 1**99**PPP*1#*net*me*pw*1400 the last four parts are access point, user, password and MTU,
// and what lies between them and the first star is the number, *99**PPP*1#. A switch of x is
// written as 0.
test.each([
  ["$DIALV31,0^^*99#^^a,*99#^^apn^^u^^p,1^^*99***1#^^net^^me^^pw^^1500;", "$DIALV31,1,*99***1#,net,me,pw,1500"],
  ["$DIAL,f,*99#*apn*u*p,1**99#*net*me*pw*1400;", "$DIAL,1,*99#,net,me,pw,1400"], // the number holds the separator
  ["$DIAL,f,d,0*1234*net***1400;", "$DIAL,0,1234,net,,,1400"],
  ["$DIALV31,f,d,1^^1^^2^^^^;", "$DIALV31,1,1,2,,"], // no MTU
  ["$DIALV31,f,*99#^^apn^^u^^p,q,0^^1^^net^^me^^pw^^1400;", "$DIALV31,0,1,net,me,pw,1400"], // the defaults hold a comma
  ["$DIALV31,f,d,1^^1^^net^^me^^pw^^1400,0^^2^^other^^me^^pw^^1500;", "$DIALV31,1,1,net,me,pw,1400"], // a fourth group
  ["$DIAL,f,d,1*12*34*net*me*pw*1400,;", "$DIAL,1,12*34,net,me,pw,1400"], // an empty one
  ["$DIAL,f,d,1**99**PPP*1#*net*me*pw*1400;", "$DIAL,1,*99**PPP*1#,net,me,pw,1400"],
  ["$DIALV31,f,d,x^^1^^2^^3^^4^^5^^6^^7;", "$DIALV31,0,1,2,3,4,5,6,7"],
])("%s is written back as %s", (reply, setting) => {
  const { name, dial } = read(reply);
  expect(dialUpSetting(name, dial)).toEqual([setting]);
});

test("the defaults replace number, access point, user and password, and only when there are four", () => {
  const { dial } = read("$DIAL,f,*99#*apn*u*p,1*5*net*me*pw*1400;");
  expect(withDefaults(dial)).toMatchObject({
    number: "*99#",
    accessPoint: "apn",
    user: "u",
    password: "p",
    mtu: "1400",
  });
  // Three or five defaults can't be matched to the four values, so nothing is replaced.
  for (const defaults of [
    ["*99#", "apn", "u"],
    ["*99#", "apn", "u", "p", "1500"],
  ])
    expect(withDefaults({ ...dial, defaults })).toBeUndefined();
});

// The comma also parts the groups, so the password arrives in three pieces and is joined again. In
// a setting its commas would pass for separators.
test.each([
  "$DIALV31,f,*99#^^apn^^u^^p,1^^*99#^^net^^me^^a,1,b^^1400;",
  "$DIAL,f,*99#*apn*u*p,1**99#*net*me*a,1,b*1400;",
])("a password with a comma is read whole, but can't be written: %s", (reply) => {
  const { name, dial } = read(reply);
  expect(dial).toMatchObject({ number: "*99#", accessPoint: "net", user: "me", password: "a,1,b", mtu: "1400" });
  expect(dialUpSetting(name, dial)).toBeNull();
});

// In 1234*net*me*a*b the password may be a*b, or just b after a number 1234*net. Such a record
// makes no setting until withDefaults replaces all four values.
test.each(["*99***1#*net*me*a*b", "1234*net*me*a*b", "*99#***a*b", "***a*b"])(
  "in %s nobody can tell what the last star belongs to, but the defaults can take its place",
  (values) => {
    const { name, dial } = read(`$DIAL,f,*99#*apn*u*p,1*${values}*1400;`);
    expect([dial.isUnclear, dialUpSetting(name, dial)]).toEqual([true, null]);
    const defaults = withDefaults(dial);
    expect(defaults && dialUpSetting(name, defaults)).toEqual(["$DIAL,1,*99#,apn,u,p,1400"]);
  },
);

test("a typed separator makes no setting, and a reply without its groups no record", () => {
  const { dial } = read("$DIALV31,f,d,1^^5^^net^^me^^pw^^1400;");
  expect(dialUpSetting("$DIALV31", { ...dial, user: "a,b" })).toBeNull();
  expect(dialUpSetting("$DIALV31", { ...dial, password: "a^^b" })).toBeNull();
  // With ^^ behind it, a^ would make three carets in a row, which can be split in two ways.
  expect(dialUpSetting("$DIALV31", { ...dial, password: "a^" })).toBeNull();
  expect(dialUpSetting("$DIAL", { ...dial, password: "a^^b" })).not.toBeNull();
  expect(dialUpSetting("$DIAL", { ...dial, password: "a*b" })).toBeNull();
  expect(
    ["*99***1#", "*99*1", "*99*", "#777*1"].map((number) => dialUpSetting("$DIAL", { ...dial, number })?.[0]),
  ).toEqual([
    "$DIAL,1,*99***1#,net,me,pw,1400",
    "$DIAL,1,*99*1,net,me,pw,1400",
    undefined, // these would come back unreadable
    undefined,
  ]);
  expect(readDialUp("$DIAL", ["f", "d"])).toBeUndefined();
});
