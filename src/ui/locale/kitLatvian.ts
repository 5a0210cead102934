import english from "vant/es/locale/lang/en-US";

/** Vant has no Latvian pack; what isn't named here stays English. */
export default {
  ...english,
  confirm: "Apstiprināt",
  cancel: "Atcelt",
  save: "Saglabāt",
  delete: "Dzēst",
  loading: "Notiek ielāde...",
  vanCalendar: {
    start: "Sākums",
    end: "Beigas",
    title: "Datuma izvēle",
    weekdays: ["Sv", "Pr", "Ot", "Tr", "Ce", "Pk", "Se"],
    monthTitle: (year: number, month: number) => `${year}.${month}.`,
    rangePrompt: (days: number) => `Maksimāli ${days} dienas`,
  },
};
