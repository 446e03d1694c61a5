/**
 * Japanese wording for lists and threads; `{count}` may stand before `{n}` here, since values are
 * matched by name and not by position.
 */
export const lists = {
  'home.settings': '設定',
  'home.noLongerOnAgenda': 'その項目はもう予定にありません。',
  'threads.menuRows': '行',
  'threads.clearFilter': '絞り込みを解除',
  'threads.narrowWords': '言葉で絞り込む',
  'threads.thinkingOfName': '名前を考え中…',
  'threads.movingTo': '{project} に移動中…',
  'threads.bulkTagsNote': '追加したタグは選択したすべてに付き、✕ で外すとすべてから外れます。',
  'threads.bulkTagShare': '{count}件中 {n}件',
  'threads.bulkTagsRemoved': '外すタグ',
  'threads.slotsPaused': 'セッションを空けるため一時停止中：',
  'ask.key': 'このページについて質問',
};
