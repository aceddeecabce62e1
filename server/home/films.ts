/** Films about the work with the application. "inner" ones play in it. */
export const films = [
  {
    id: 1,
    title: "一分钟开销售单",
    desc: "选客户、选商品、收款，保存即记账",
    src: "/static/video/sale.mp4",
    btnType: "primary",
    openType: "inner",
    browserSrc: "",
  },
  {
    id: 2,
    title: "进货与库存",
    desc: "收货入库，随时查看还剩多少",
    src: "/static/video/stock.mp4",
    btnType: "primary",
    openType: "inner",
    browserSrc: "",
  },
];

/** Leads from the home page to all of them. */
export const moreFilms = {
  id: 0,
  title: "更多教程",
  desc: "",
  src: "",
  btnType: "default",
  openType: "more",
  browserSrc: "",
};
