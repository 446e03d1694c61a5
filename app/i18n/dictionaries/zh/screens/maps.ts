/**
 * Chinese wording for the map, with the speed filled into `{n}`.
 */
export const maps = {
  'map.cannotDraw': '此设备无法绘制地图。地图内容在下方列出。',
  'map.speedNow': '车速 {n} km/h：点按返回你所在的位置',
  'map.kmh': 'km/h',
  'map.chosenPlace': '所选地点',
  'map.backToMe': '返回你所在的位置',
  'map.noLocation': '无法获取你的位置。请确认 Mivora 可以使用位置，然后重试。',
};
