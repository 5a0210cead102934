// No application imports this.

import { postAN } from "../platform/postAN.ts";
import { locale, t } from "../texts/catalogue.ts";

export const useMixin = () => ({ t, locale, postAN });
