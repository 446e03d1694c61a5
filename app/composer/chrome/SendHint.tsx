import { useTranslate } from '~/i18n/runtime';

/** The send shortcut as it is printed on the user's keyboard. */
function sendKeysText(): string {
  const device = navigator.platform || navigator.userAgent;
  return /Mac|iPhone|iPad/.test(device) ? '⌘+Enter' : 'Ctrl+Enter';
}

/** The line under a composer that names the send shortcut. */
export function SendHint() {
  const t = useTranslate();
  return <p className="send-hint">{t('composer.sendHint', { keys: sendKeysText() })}</p>;
}
