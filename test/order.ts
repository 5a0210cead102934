import { BaseSequencer, type TestSpecification } from "vitest/node";

/** Files that take minutes: started late, one of them would run on alone when all others are done. */
const LONG = /\/(live\.e2e|video\.e2e|menus\.e2e|settingsPages\.test)\.ts$/;

export class LongFilesFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]) {
    const isLong = ({ moduleId }: TestSpecification) => Number(LONG.test(moduleId));
    return (await super.sort(files)).sort((one, other) => isLong(other) - isLong(one));
  }
}
