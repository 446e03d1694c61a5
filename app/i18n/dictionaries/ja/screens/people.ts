/**
 * Japanese wording for server access, contacts and mail accounts, held as single strings without
 * plural forms or placeholders.
 */
export const people = {
  'peopleAccess.hint': 'このサーバーを誰がどの権限で使えるか',
  'peopleAccess.addLabel': 'メールアドレスで追加',
  'people.title': '連絡先',
  'people.searchPlaceholder': '名前、番号、メールで検索',
  'people.searchBox': '連絡先を検索',
  'people.phones': '電話番号',
  'people.textStarting': 'チャットを開始中…',
  'mailSetup.intro': 'このサーバーが「受信トレイ」「送信済み」「迷惑メール」を保存するメールアカウントです。プロバイダー側では何も削除されません。',
  'mailSetup.add': 'アカウントを追加',
};
