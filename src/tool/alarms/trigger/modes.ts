const demoMode = { command: "$ALGWORKMODE", atMs: 500, speed: "80", title: "title", id: "-btn-demoMode" } as const;
const testMode = { command: "$AITESTMODE", atMs: 1000, speed: "50", title: "title1", id: "-btn-testMode" } as const;

/**
 * The mode in which a recorder with these functions raises alarms in the yard: when it is asked for, and the speed
 * that goes with switching it on. The test mode has taken the place of the demo mode.
 */
export function modeOf(functionIds: readonly string[] = []) {
  if (functionIds.includes("320")) return testMode;
  return functionIds.includes("127") ? demoMode : undefined;
}
