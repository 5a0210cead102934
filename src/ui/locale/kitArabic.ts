import english from "vant/es/locale/lang/en-US";

/** Vant has no pack that suits; what isn't named here stays English. */
export default {
  ...english,
  confirm: "تأكيد",
  cancel: "إلغاء",
  save: "حفظ",
  delete: "حذف",
  loading: "جارٍ التحميل...",
  vanCalendar: {
    start: "بداية",
    end: "نهاية",
    title: "اختيار التاريخ",
    weekdays: ["أحد", "اثنين", "ثلاثاء", "أربعاء", "خميس", "جمعة", "سبت"],
    monthTitle: (year: number, month: number) => `${year}/${month}`,
    rangePrompt: (days: number) => `الحد الأقصى ${days} أيام`,
  },
};
