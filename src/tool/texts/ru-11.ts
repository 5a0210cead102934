import type { Texts } from "../../ui/catalogue.ts";
import type en from "./en.ts";
import ru from "./ru.ts";

/** The list with other texts at some positions. */
const change = <List extends readonly string[]>(
  list: List,
  texts: { [Position in keyof List & `${number}`]?: string },
) => Object.assign([...list], texts) as unknown as List;

/** Edition 11 words many Russian texts its own way. */
const ru11: Texts<typeof en> = {
  ...ru,
  toast: change(ru.toast, {
    1: "Сохранение  выполнено",
    2: "Ошибка сохранения",
    3: "Камера не поддерживает это разрешение.",
    4: "Поиск...",
  }),
  picker: ["Подтвердить", "Отмена"],
  ConfigConst: {
    ...ru.ConfigConst,
    columnImage: change(ru.ConfigConst.columnImage, { 3: " хорошее" }),
    columnCom: change(ru.ConfigConst.columnCom, {
      1: "Последовательный порт",
      5: "AIS (Заказ)",
      6: "COMPASS (Заказ)",
      10: "Рекламный экран Wanhang",
      91: "Ограничитель скорости Chewushi",
    }),
    // The inputs of add-on devices, codes from 25, have no names here.
    AlarmInfo: ru.AlarmConfig.columns,
  },
  AlarmPicker: {
    template: ["Подтвердить", "Отменить"],
  },
  AlarmConfig: {
    ...ru.AlarmConfig,
    columns: change(ru.AlarmConfig.columns, {
      4: "Торможение",
      13: "Автопечка",
      14: "Нажатие сцепления",
      15: "Открытие передней двери",
      16: "Открытие средней двери",
      17: "Открытие задней двери",
      18: "Открытие двери водителя",
      19: "Открытие двери",
    }),
  },
  AlarmOutput: {
    ...ru.AlarmOutput,
    content: change(ru.AlarmOutput.content, { 1: "Дистанционный" }),
  },
  alarmInfo: {
    ...ru.alarmInfo,
    channelColumn: ["Каналы 1", "Каналы 2", "Каналы 3", "Каналы 4", "Каналы 5", "Каналы 6", "Каналы 7", "Каналы 8"],
  },
  AlarmInfoTwo: {
    selectChannel: change(ru.AlarmInfoTwo.selectChannel, { 1: "Люк" }),
    toast: change(ru.AlarmInfoTwo.toast, { 1: "Каналы " }),
    channelInfo: "Каналы ",
  },
  ReversingCamera: {
    ...ru.ReversingCamera,
    template: change(ru.ReversingCamera.template, {
      2: "Тревожный вход",
      4: "Время задержки",
      6: "Настройка области парк.линий",
    }),
    navTitle: "Парк.линии",
  },
  TemperatureSensingState: {
    template: change(ru.TemperatureSensingState.template, { 0: "Датчик температуры " }),
    navTitle: "Датчики температуры",
    filterStatus: ["Выкл", " Нет", " Норм"],
    fail: ["Устройство не поддерживает датчики температуры"],
  },
  TemperatureSensingStateDetails: {
    ...ru.TemperatureSensingStateDetails,
    template: change(ru.TemperatureSensingStateDetails.template, {
      3: "Верхний предел ",
      4: "Верхний предел температуры",
      5: "Нижний предел ",
      6: "Нижний предел температуры",
      8: "Скор.загр ",
    }),
    templatePlaceholder: change(ru.TemperatureSensingStateDetails.templatePlaceholder, { 4: "Скор.загр " }),
  },
  ComSettings: {
    ...ru.ComSettings,
    navTitle: "UART",
  },
  ComInfo: {
    ...ru.ComInfo,
    callJSResult: change(ru.ComInfo.callJSResult, { 0: "Звуковой сигнал" }),
  },
  LoadSettings: {
    ...ru.LoadSettings,
    navTitle: "Груз.(вес)",
    template: change(ru.LoadSettings.template, { 8: "Вес" }),
    fail: ["Макс. 15 групп"],
  },
  PTZInfo: {
    ...ru.PTZInfo,
    navTitle: "PTZ",
  },
  PTZSettings: {
    ...ru.PTZSettings,
    template: change(ru.PTZSettings.template, { 7: " Бит" }),
    isSupport: "Текущее устройство не поддерживает PTZ",
  },
  ToilLevel: {
    ...ru.ToilLevel,
    template: change(ru.ToilLevel.template, { 1: "Всего", 4: "Всего" }),
  },
  Oil3011: {
    ...ru.Oil3011,
    template: change(ru.Oil3011.template, {
      3: "Текущий уровень ",
      5: "Всего(л)",
      6: "Текущий уровень",
      7: "Топливный бак ",
    }),
  },
  OilBefore3011: {
    ...ru.OilBefore3011,
    navTitle: "Бак топл. ",
  },
  CodeStream: {
    ...ru.CodeStream,
    template: change(ru.CodeStream.template, {
      0: "Общий объём записи",
      3: "Кадров в сек.",
      5: "Сжатие",
      7: "Объём записи",
    }),
    navTitle: "Осн./Доп.поток",
    androidStatus: ["Осн.поток", "Доп.поток"],
  },
  CodeStreamDetails: {
    ...ru.CodeStreamDetails,
    template: change(ru.CodeStreamDetails.template, {
      2: "Кадров в секунду",
      3: "Тип передачи",
      6: "Кодек сжатия видео",
      7: "Занимаемый объём записи",
    }),
  },
  SessionSettings: {
    ...ru.SessionSettings,
    template: change(ru.SessionSettings.template, { 1: "Осн.поток", 2: "Доп.поток" }),
  },
  AudioFrequency: {
    ...ru.AudioFrequency,
    template: change(ru.AudioFrequency.template, { 2: "Громкость" }),
  },
  BootPreview: {
    ...ru.BootPreview,
    navTitle: "Вид ",
    model: change(ru.BootPreview.model, { 8: "3 канала: 1 сверху и 2 снизу", 13: "3 канала" }),
  },
  PreviewOverlay: {
    ...ru.PreviewOverlay,
    template: change(ru.PreviewOverlay.template, { 4: "Скорость", 15: "G-сенсор" }),
  },
  carInfo: {
    ...ru.carInfo,
    placeholder: change(ru.carInfo.placeholder, { 4: "Введите заводской номер" }),
    navTitle: "Инфо.о ТС",
    btn: "Бит",
  },
  icCard: {
    ...ru.icCard,
    label: change(ru.icCard.label, { 2: "Лицензия на управление", 3: "Срок действия лицензии" }),
    placeholder: change(ru.icCard.placeholder, { 2: "Введите лицензию на управление" }),
    dateShowTitle: "Год,день,месяц",
    icCardTitle: "IC карта",
  },
  ShutDown: {
    ...ru.ShutDown,
    template: change(ru.ShutDown.template, { 0: "ACC", 13: "Всегда" }),
  },
  TextSend: {
    ...ru.TextSend,
    sendMsg: "Отправить",
    search: "Поиск",
    navTitle: "TTS",
    query: "Отправить",
  },
  realVideo: {
    ...ru.realVideo,
    title: "Онлайн видео",
  },
  AnalogTrigger: {
    ...ru.AnalogTrigger,
    template: ["Симуляция скорости"],
    navTitle: "Тест",
    dsm1New: change(ru.AnalogTrigger.dsm1New, {
      1: "Закрытие глаз",
      5: "Водитель не обнаружен",
      6: "Камера закрыта",
      7: "Фото с камеры DSM",
      8: "Солнцезащитные очки",
      9: "Ремень безопасности",
    }),
    bsd1: ["Пешеход обнаружен"],
    bsd2: ["Пешеход обнаружен"],
    bsd3: ["Пешеход обнаружен"],
    bsd4: ["Пешеход обнаружен"],
    title: "Режим тестирования ADAS/DSM/BSD",
    title1: "Режим тестирования ИИ",
  },
};

export default ru11;
