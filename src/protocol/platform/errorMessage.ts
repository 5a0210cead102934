/** The platform's own texts for its error codes. */
export const platformErrors = {
  10000: "服务器内部错误",
  10001: "超时错误",
  10002: "未登录用户",
  10003: "grpc stream 读错误",
  10004: "grpc stream 写错误",
  10005: "数据库错误",
  10006: "参数为空或某个字段为空",
  10007: "服务不可用",
  10050: "code 无效",
  10051: "API 调用太频繁，请稍候再试",
  10052: "高风险等级用户，小程序登录拦截",
  10053: "创建session失败",
  10054: "查找sesssion失败",
  10055: "用户微信未绑定",
  10056: "账户重复绑定微信",
  10057: "用户无权限",
  10401: "用户不存在，请检查用户名",
  10402: "用户密码不匹配",
  10403: "未登录用户",
  10531: "SN或车牌号为空",
  10532: "工单唯一标识符为空",
  10533: "时间格式错误",
  10534: "SN格式错误",
  10541: "写文件错误",
  10542: "工单未找到",
  10543: "数据已经存在，不能重复提交",
  10544: "不允许修改已经开始执行的工单",
  10545: "查询不到设备",
  10546: "设备不在线",
  10547: "不支持的操作",
  10551: "工单已被转让给当前用户",
  10552: "网点代码为空",
  10553: "用户名已经存在",
  10554: "加入公司申请未找到",
  10555: "不支持的平台, 仅支持app, 微信, 网页三个平台",
  10556: "上级公司未找到",
  10557: "订单已经被使用",
  10558: "模板未找到",
  10559: "加入申请已经存在",
  10560: "用户已加入公司",
  10561: "公司已被分配订单",
  10562: "安装订单数量已耗尽",
};

/** The codes, and the HTTP status, of an answer to a session that has expired or that the platform doesn't know. */
const LOGGED_OUT = [401, 1002, 1008, 10002, 10403];
export const isLoggedOut = (code?: number | string) => LOGGED_OUT.includes(Number(code));

/** The codes of a platform that can do nothing for now, whoever asks: it has a fault, or too much to do. */
export const FAULTS = [500, 1007, 10000, 10001, 10003, 10004, 10005, 10007, 10051, 10053];

/**
 * Whether the platform itself has refused a request, by its HTTP status alone: an answer without a body is one too. 501
 * to 599 come from servers on the way, behind which it may be away.
 */
export const isRefused = (status = 0) => (status >= 400 && status <= 500) || status >= 600;

/** Whether a server on the way says that it has no answer from the platform, which may never have got the request. */
export const isGatewayFault = (status = 0) => [502, 503, 504].includes(status);

export function errorMessage(code: number | string): string {
  return (platformErrors as Record<number, string>)[Number(code)] ?? `未知错误-${code}`;
}
