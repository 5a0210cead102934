import { defineStore } from "pinia";

export const useCalendarStore = defineStore("calendar", {
  state: () => ({
    /** The day that was picked among the recorded media. */
    clickSelectDate: "",
  }),
});
