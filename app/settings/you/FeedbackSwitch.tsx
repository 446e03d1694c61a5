/*
 * Shows one switch for sending feedback, fed by the shared settings state, and nothing at all
 * until its value is there. While `env_off` is set, the switch is off and locked whatever `on`
 * holds. A change hands over the whole next value together with the request that saves it.
 */
import { setFeedback } from '~/core/api/settings/settings';
import { useTranslate } from '~/i18n/runtime';
import { useSettings } from '~/settings/page/state/settingsContext';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

/** Whether the user's answers in What's new are passed on to the makers of the app. */
export function FeedbackSwitch() {
  const t = useTranslate();
  const { current: at, feedback } = useSettings();
  const { value, change, saving, error } = feedback;
  if (!value) return null;
  return (
    <Section title={t('settings.feedback')} hint={t('settings.feedbackNote')}>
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
