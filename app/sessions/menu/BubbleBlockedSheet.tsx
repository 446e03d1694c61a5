/*
 * Shows a short explanation with one key, which closes the sheet first and then opens the bubble
 * settings.
 */
import { openBubbleSettings } from '~/core/native/notify/bubbles';
import { useTranslate } from '~/i18n/runtime';
import { ChoiceSheet } from '~/sessions/ChoiceSheet';
import { Key } from '~/shell/ui/Key';

/** Explains that the phone has bubbles turned off, and leads to that setting. */
export function BubbleBlockedSheet({ onClose }: { onClose: () => void }) {
  const t = useTranslate();
  const openSettings = () => {
    onClose();
    // The sheet does not wait for the call; `void` marks its result as dropped on purpose.
    void openBubbleSettings();
  };
  const settingsKey = (
    <Key look="primary" onClick={openSettings}>
      {t('thread.bubbleSettings')}
    </Key>
  );
  return (
    <ChoiceSheet label={t('thread.bubbleOffTitle')} keys={settingsKey} onClose={onClose}>
      <p data-testid="bubble-blocked">{t('thread.bubbleNotAllowed')}</p>
    </ChoiceSheet>
  );
}
