/**
 * Chinese wording for server access, contacts and mail accounts, in fixed strings that take no
 * values from the caller.
 */
export const people = {
  'peopleAccess.hint': '谁可以使用此服务器，以什么角色',
  'peopleAccess.addLabel': '通过邮箱添加人员',
  'people.title': '联系人',
  'people.searchPlaceholder': '按姓名、号码或邮箱查找',
  'people.searchBox': '搜索联系人',
  'people.phones': '电话号码',
  'people.textStarting': '正在开始聊天…',
  'mailSetup.intro': '此服务器为这些邮件账号保存“收件箱”“已发送”和“垃圾邮件”。绝不会在你的提供商处删除任何内容。',
  'mailSetup.add': '添加账号',
};
