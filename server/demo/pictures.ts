/** Drawing in the application's static folder → what a goods that it stands for is called. */
const drawings = {
  tissue: /抽纸|手帕纸|面巾纸/,
  roll: /卷纸|卷筒纸|吸油纸|保鲜膜/,
  wipes: /湿巾|洗脸巾/,
  bottle: /洗衣液|洗洁精|洁厕液|清洁剂|喷雾|洗手液|沐浴露/,
  pouch: /凝珠|皂粉|垃圾袋|压缩袋|密实袋/,
  mop: /拖把/,
  tube: /护手霜/,
  brush: /牙刷/,
  towel: /毛巾|浴巾|方巾|毛毯|四件套/,
  pillow: /枕芯/,
  box: /收纳箱|抽屉盒|保鲜盒/,
  hanger: /衣架|粘钩/,
  bowl: /碗|汤盘/,
  chopsticks: /筷子/,
  pan: /炒锅/,
  knife: /菜刀/,
  cup: /保温杯/,
  glass: /玻璃杯/,
  kettle: /水壶/,
  slipper: /凉拖/,
  plug: /充电器|插座/,
  cable: /数据线/,
  powerbank: /移动电源/,
  earphones: /耳机/,
  fan: /风扇/,
  lamp: /台灯/,
  battery: /电池/,
  carton: /礼包|手套/,
};

/**
 * The first matching pattern in the order of `drawings` wins, so a name that fits two gets the
 * earlier drawing. 洁净防滑浸塑衣架 gives `/static/goods/hanger.svg`. Without a match the result is an
 * empty string.
 */
export function pictureFor(name: string): string {
  const found = Object.entries(drawings).find(([, called]) => called.test(name));
  return found ? `/static/goods/${found[0]}.svg` : "";
}
