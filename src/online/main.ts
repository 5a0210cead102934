import "../ui/theme.css";
import { createApp } from "vue";
import "./receiver.ts";
import App from "./App.vue";

createApp(App).mount("#app");
