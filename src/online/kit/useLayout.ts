// No application imports this.

import { computed, onMounted, onUnmounted, reactive, ref, watch } from "vue";
import { useOnlineAppStore } from "../host/appStore.ts";
import { useCalendarStore } from "../host/calendarStore.ts";
import { useOnlineCarStore } from "../host/carStore.ts";

/** The chosen vehicle, and the height that a page (`homeRef`) has left for its list beside one other area. */
export function useLayout() {
  const appStore = useOnlineAppStore();
  const carStore = useOnlineCarStore();
  const calendar = useCalendarStore();

  const deviceName = ref(carStore.deviceData.text ?? "");
  // Runs only on a later choice, so the first name is set above. A node of another group type than
  // 2 empties the name.
  watch(
    () => carStore.deviceData,
    ({ groupType, text = "" }) => {
      deviceName.value = Number(groupType) === 2 ? text : "";
    },
  );

  const homeRef = ref<HTMLElement>();
  const searchRef = ref<HTMLElement>();
  const anotherRef = ref<HTMLElement>();
  const tableHeight = ref("600px");
  const heightData = reactive({ homeHeight: 0, searchHeight: 0, anotherHeight: 0 });
  // At most one area is observed, so the first entry is enough.
  const observer = new ResizeObserver(([area]) => {
    if (!area || !homeRef.value) return;
    const { height } = area.contentRect;
    const rest = homeRef.value.clientHeight - height;
    // With 700 px for the page, an area of 100 leaves the list 580; an area without height leaves
    // it 650.
    tableHeight.value = `${rest - (height ? 20 : 50)}px`;
    heightData.homeHeight = homeRef.value.clientHeight - 50;
    heightData[searchRef.value ? "searchHeight" : "anotherHeight"] = rest;
  });
  // The template refs are empty until the page is mounted. If both areas exist, the search area is
  // the one measured, and the height is noted under its name.
  onMounted(() => {
    const area = searchRef.value ?? anotherRef.value;
    if (area) observer.observe(area);
  });
  // Otherwise the observer could go on reporting for a page that is gone.
  onUnmounted(() => observer.disconnect());

  return {
    color: computed(() => appStore.themeVariable["--global-primary-color"]),
    deviceName,
    clickSelectCarId: computed(() => carStore.deviceData.deviceId ?? ""),
    selectDate: computed(() => calendar.clickSelectDate),
    tableHeight,
    heightData,
    homeRef,
    searchRef,
    anotherRef,
    appStore,
    carStore,
  };
}
