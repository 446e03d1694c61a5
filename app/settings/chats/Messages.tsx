import { setReadReceiptDefault } from '~/core/api/settings/settings';
import { useTranslate } from '~/i18n/runtime';
import { useSettings } from '~/settings/page/state/settingsContext';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

/** Whether a chat counts as read on its network when it is opened, or only with a reply. */
export function Messages() {
  const t = useTranslate();
  const { current: at, readReceipts } = useSettings();
  const { value, change, error } = readReceipts;
  const choose = (mode: 'open' | 'reply') => change({ mode }, () => setReadReceiptDefault(mode, { at }));
  return (
    <Section title={t('settings.messages')} hint={t('settings.readOnOpenHint')}>
      <SwitchRow
        label={t('settings.readOnOpen')}
        checked={value?.mode === 'open'}
        error={error}
        onChange={(on) => choose(on ? 'open' : 'reply')}
      />
    </Section>
  );
}
