import { type Texts, variantOf } from "../../ui/catalogue.ts";
import type en from "./en.ts";
import ru from "./ru.ts";

/** Edition 11 calls the recorder by its name, where the others say "device". */
export default variantOf<Texts<typeof en>>(ru, {
  car: { inputSn: "Укажите SN регистратора", noSearchDevice: "Регистратор не найден" },
  rtl: { deviceLabel: "Регистратор" },
  realVideo: { openFail: "Не удалось открыть видео. Проверьте, в сети ли регистратор." },
  videoPlay: { msg3: "Регистратор выгружает файл" },
});
