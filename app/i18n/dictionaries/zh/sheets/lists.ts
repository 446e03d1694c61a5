/**
 * Chinese wording for lists and threads; the space before `{project}` suits a Latin name and is
 * dropped when the name starts in Chinese.
 */
export const lists = {
  'home.settings': '设置',
  'home.noLongerOnAgenda': '该事项已不在日程中。',
  'threads.menuRows': '列表行',
  'threads.clearFilter': '清除筛选',
  'threads.narrowWords': '按关键词缩小范围',
  'threads.thinkingOfName': '正在想名称…',
  'threads.movingTo': '正在移动到 {project}…',
  'threads.bulkTagsNote': '你添加的标签会加到所有对话上；✕ 会从所有对话上移除标签。',
  'threads.bulkTagShare': '{n} / {count}',
  'threads.bulkTagsRemoved': '将移除',
  'threads.slotsPaused': '已为其他会话暂停：',
  'ask.key': '就此页面提问',
};
