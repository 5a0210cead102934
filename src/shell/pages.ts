/*
 * Maps each page address to its title, its tab, if it has one, and a function that loads its
 * component. Components come through import(), so a page's module is asked for when that function
 * is called, not together with the table. textPage gives the same shape, a promise of an object
 * with a default component, so pages of plain text fit in beside the others. Addresses here carry
 * neither a leading slash nor a query, both of which openFunction adds when it navigates to a
 * webView page.
 */
import { h } from "vue";
import type { PageTable } from "../phone/browser/pages.ts";
import { tabs } from "./menu/tabs.ts";
import { t } from "./texts.ts";

/** A page that shows one text and does nothing. */
const textPage = (text: string) => async () => ({ default: () => h("p", { style: "margin: 16px" }, text) });

/** Every page by its address. The first one opens at the start. */
export const pages: PageTable = {
  "pages/login/index": {
    // Object keys like these keep the order they are written in, so an entry put above this one
    // would become the start page. The title is a function so that t looks the words up when the
    // title is asked for, not once while the module loads.
    title: () => t("index.login"),
    customTitle: true,
    component: () => import("./login/LoginPage.vue"),
  },
  "pages/home/index": {
    // Title and tab label are different texts here: index.tarvik names the page, index.homeIndex
    // the tab.
    title: () => t("index.tarvik"),
    tab: tabs["pages/home/index"],
    component: () => import("./menu/HomePage.vue"),
  },
  "pages/jump/jump": { customTitle: true, component: () => import("./login/JumpPage.vue") },
  "pages/operations/index": {
    // The tab's label uses index.work too, so a changed text shows in both places. The same goes
    // for index.my further down.
    title: () => t("index.work"),
    tab: tabs["pages/operations/index"],
    orientation: "portrait-primary",
    component: () => import("./menu/OperationsPage.vue"),
  },
  "pages/workorder/index": {
    // The pages that view and update a ticket have addresses under pagesC, although their
    // components lie in the same folder as this one.
    title: () => t("index.workOrder"),
    component: () => import("./workOrders/WorkOrders.vue"),
  },
  "pages/apply/index": {
    title: () => t("index.install"),
    component: () => import("./workOrders/InstallationRequest.vue"),
  },
  "pages/me/index": {
    title: () => t("index.my"),
    tab: tabs["pages/me/index"],
    component: () => import("./account/MePage.vue"),
  },
  "pages/search/index": {
    title: () => t("index.search"),
    component: () => import("./vehicles/SearchPage.vue"),
  },
  "pages/log/index": { title: () => t("index.log"), component: () => import("./account/logs/StoredLog.vue") },
  "pages/test_tcp/index": { title: () => t("index.log"), component: () => import("./link/LinkTest.vue") },
  "pages/alarmInfo/index": { title: () => t("page.alarms"), component: textPage(" 111 ") },

  "pagesB/views/index/index": { title: "pagesB-index", component: textPage("pageB") },
  "pagesB/views/webView/index": { customTitle: true, component: () => import("./web/ToolHost.vue") },
  "pagesB/views/playback/index": {
    title: () => t("page.playback"),
    component: () => import("./link/RecordingSearch.vue"),
  },
  "pagesB/views/exportAndImport/index": {
    title: () => t("page.parameters"),
    component: () => import("./link/ParameterExport.vue"),
  },
  "pagesB/views/realPlay/index": { title: () => t("page.live"), component: () => import("./link/LiveView.vue") },

  "pagesC/views/index/index": { title: "pagesC-index", component: textPage("pageC") },
  "pagesC/views/workorder/see": {
    title: () => t("index.view"),
    component: () => import("./workOrders/TicketView.vue"),
  },
  "pagesC/views/workorder/update": {
    title: () => t("index.update"),
    component: () => import("./workOrders/TicketUpdate.vue"),
  },

  "pagesD/views/index/index": { title: "pagesC-index", component: textPage("pageD") },
  "pagesD/views/qrcode/index": {
    title: () => t("index.code"),
    component: () => import("./kit/scanning/QrCodePage.vue"),
  },

  "pagesE/views/company/index": {
    // The prefix groups addresses, not source folders: the components under pagesE come from
    // account, menu, alarms, drivers and vehicles. Moving a component changes its import path
    // here, while the address that other code navigates to can stay.
    title: () => t("index.addCom"),
    component: () => import("./account/company/CompanyPage.vue"),
  },
  "pagesE/views/person/personInfo": {
    title: () => t("index.info"),
    component: () => import("./account/PersonInfo.vue"),
  },
  "pagesE/views/company/companySearch": {
    title: () => t("index.applySearch"),
    component: () => import("./account/company/CompanySearch.vue"),
  },
  "pagesE/views/register/index": {
    title: () => t("index.register"),
    component: () => import("./account/RegisterPage.vue"),
  },
  "pagesE/views/setting/index": {
    title: () => t("index.setting"),
    component: () => import("./account/SettingsPage.vue"),
  },
  "pagesE/views/log/index": {
    // Not to be confused with pages/log/index, which differs in its prefix and opens the stored
    // log.
    title: () => t("index.version"),
    component: () => import("./account/logs/VersionLog.vue"),
  },
  "pagesE/views/setting/usage": { title: () => t("index.usage"), component: () => import("./account/UsagePage.vue") },
  "pagesE/views/setting/permission": {
    title: () => t("index.usage"),
    component: () => import("./account/PermissionEditor.vue"),
  },
  "pagesE/views/function/index": {
    title: () => t("index.function"),
    component: () => import("./menu/FunctionSearch.vue"),
  },
  "pagesE/views/alarm/alarmInfo": { title: () => t("page.alarm"), component: () => import("./alarms/AlarmList.vue") },
  "pagesE/views/alarm/setting": {
    title: () => t("page.subscription"),
    component: () => import("./alarms/AlarmSubscription.vue"),
  },
  "pagesE/views/alarm/attachFile": { title: () => t("page.attachments"), component: textPage(" 12312 ") },
  "pagesE/views/alarm/alarmDetail": {
    title: () => t("page.alarmDetails"),
    component: () => import("./alarms/AlarmDetail.vue"),
  },
  "pagesE/views/photo/index": { title: () => t("index.driver"), component: () => import("./drivers/DriverPage.vue") },
  "pagesE/views/CarSelect/CarTreeSelect": {
    title: () => t("index.treeSelect"),
    component: () => import("./vehicles/CarTreeSelect.vue"),
  },

  "pagesG/views/webView/index": { customTitle: true, component: () => import("./web/OnlineHost.vue") },
};
