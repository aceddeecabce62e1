/**
 * Keeps fixed wording for messages, dialogs and permission requests in one place, along with the
 * toast time. Callers pick a text by its key; useWhole, for one, shows errRootTips as its problem
 * when the right is missing. The permission texts are written line by line and joined with line
 * breaks into one string.
 */
export const cfgUiFeedback = {
  toastTime: 1000,
  errNetTips: "您的网络开小差了",
  errStorageTips: "手机存储空间不足，请清理后重试",
  errRootTips: "抱歉您没有此权限",
  errSnAlreadyTips: "序列号已存在请勿重复添加",
  errSnCfgTips: "已设置串码无法进行此操作",
  errWareChooseTips: "请先选择仓库",
  errBatchChooseTips: "请先选择批次",
  errSnChooseTips: "请选择串码",
  modalTitleDefault: "操作提示",
  delCfmContentDefault: "删除后无法恢复，确定删除？",
  backCfmContent: "即将返回，您的数据未保存，是否确认返回？",
  backSavingContent: "网络不稳定，内容可能已保存，请返回后核对，是否确认返回？",
  backLostContent: "网络不稳定，单据可能已保存，请返回后在列表中核对，是否确认返回？",
  loadingTips: "处理中...",
  getInfoErrTips: "数据获取失败",
  errScanTips: "数据获取失败，商品没有加入",
  subValErrTips: "请检查填写的内容",
} as const;

/** Shown before the phone asks for a permission, so that its question does not come out of the blue. */
export const permissionTips = {
  camera: [
    "为实现扫码出入库、扫码登录等功能",
    "系统需要获取以下权限：",
    "1.读取存储权限(读取相册等)权限",
    "2.调用您摄像头的权限",
    "请问您确认进行授权吗？",
  ].join("\r\n"),
  saveImg: [
    "为实现图片保存功能",
    "系统需要获取以下权限：",
    "1.读取存储权限(读取写入相册等)权限",
    "2.媒体和文件权限",
    "请问您确认进行授权吗？",
  ].join("\r\n"),
} as const;
