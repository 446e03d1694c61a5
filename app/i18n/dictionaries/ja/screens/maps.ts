/**
 * Japanese wording for the map, where `{n}` marks the place of the speed.
 */
export const maps = {
  'map.cannotDraw': 'このデバイスではマップを描画できません。表示内容は下に一覧で示します。',
  'map.speedNow': '時速 {n} km：タップで現在地に戻る',
  'map.kmh': 'km/h',
  'map.chosenPlace': '選んだ場所',
  'map.backToMe': '現在地に戻る',
  'map.noLocation': '現在地を取得できませんでした。Mivora が位置情報を使えるか確認して、もう一度お試しください。',
};
