import type { Vehicle } from "./fleet.ts";

/** What a recorder tells the platform about itself. */
export const attributes = ({ id, deviceId, deviceName, deviceSn, company, fleet }: Vehicle) => ({
  devIdNum: String(id),
  deviceId,
  deviceName,
  deviceSn,
  imei: `86769804${id}`,
  deviceCompany: company.text,
  deviceFleet: fleet.text,
  menufactorId: "Sample",
  deviceModel: "AI-MDVR-4",
  simCard: deviceId,
  hwVersion: "V2.1",
  sfVersion: "TVK3.1.4",
  mcuVersion: "V1.0.27",
  wirelessVersion: "EC20/EC20CEFAGR06A",
  adasVersion: "ADAS:V6.0.3/HDDERR:0/DSM:V6.0.3",
  deviceType: [1, 0, 1, 0, 1, 0, 0],
  gnssModule: [1, 1, 0, 0],
  communicate: [1, 0, 0, 1, 0, 1, 0],
});
