import "vant/es/toast/style";
import "vant/es/dialog/style";
import "../ui/theme.css";
import { installMouse } from "../ui/mouse.ts";
import "./host/receiver.ts";
import { installClickHaptic } from "./kit/haptics.ts";
import { createOnlineApp } from "./start.ts";

installMouse();
installClickHaptic();
createOnlineApp().then(({ app }) => app.mount("#app"));
