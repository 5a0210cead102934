import { variantOf } from "../../ui/catalogue.ts";
import ru from "./ru.ts";

/** Edition 11 calls the recorder by its name, and its low-power mode a low charge. */
export default variantOf(ru, {
  login: { joinWifi: "Подключите телефон к Wi-Fi регистратора и повторите попытку" },
  lowPower: { deviceLow: "Низкий заряд устройства" },
  log: {
    ver121: {
      "0": "В меню только то, что умеет регистратор; функция находится по названию",
      "1": "Мастер настройки, видео онлайн, архив и скачивание по Wi-Fi регистратора",
      "2": "Импорт и экспорт параметров регистратора",
      "4": "Настройка регистратора через платформу",
    },
  },
});
