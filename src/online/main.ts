import "../ui/theme.css";
import { createApp } from "vue";
import "./receiver.ts";
import { installMouse } from "../ui/mouse.ts";
import App from "./App.vue";

installMouse();
createApp(App).mount("#app");
