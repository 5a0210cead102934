export interface MaintenanceData {
  SN: string;
  /** The hardware's version. */
  solidVer: string;
  softVer: string;
  /** A position in `upgradeMethods`. No command carries it. */
  upgrade: number;
}

export const upgradeMethods = ["SD", "USB"];
