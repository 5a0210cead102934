import { defineStore } from "pinia";

export const useCalendarStore = defineStore("calendar", {
  state: () => ({
    /** Of the picture service: the list logs in, and the playback page asks with it. */
    ftpSession: {} as { session?: string },
    /** The day that was picked among the recorded media. */
    clickSelectDate: "",
  }),
});
