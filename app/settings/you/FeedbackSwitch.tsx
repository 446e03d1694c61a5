import { fetchFeedbackSettings, setFeedback } from '~/core/api/settings/settings';
import { useTranslate } from '~/i18n/runtime';
import { useSettings } from '~/settings/page/state/settingsContext';
import { useSetting } from '~/settings/page/state/useSetting';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

/** Whether the user's answers in What's new are passed on to the makers of the app. */
export function FeedbackSwitch() {
  const t = useTranslate();
  const { current: at } = useSettings();
  const { value, change, saving, error, load } = useSetting((signal) => fetchFeedbackSettings({ signal, at }));
  if (!value?.applies) return <Unanswered loads={[load]} />;
  return (
    <Section title={t('settings.feedback')} hint={t('settings.feedbackNote')}>
      <Unanswered loads={[load]} />
      <SwitchRow
        label={t('settings.feedbackSend')}
        checked={value.on && !value.env_off}
        disabled={value.env_off}
        busy={saving}
        error={error}
        onChange={(on) => change({ ...value, on }, () => setFeedback(on, { at }))}
      />
    </Section>
  );
}
