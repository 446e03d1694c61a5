import type { PersonalSettings } from '~/core/api/settings/settings';
import { useTranslate } from '~/i18n/runtime';
import { Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/state/settingsContext';
import { Section } from '~/shell/ui/rows/Section';
import { PersonalGroupForm } from './PersonalGroupForm';

/** What the user tells the server about themselves. The server describes every field. */
export function PersonalSettingsForm() {
  const t = useTranslate();
  const { value: settings, replace } = useSettings().personal;
  if (!settings) return null;
  const take = (answer: PersonalSettings) => {
    if (answer.groups) replace(answer);
  };
  return (
    <Section title={t('settings.aboutYou')} hint={settings.privacy}>
      <p className="hint">{t('settings.aboutYouNote')}</p>
      {settings.groups?.map((group) => (
        <PersonalGroupForm key={group.id} group={group} onAnswer={take} />
      ))}
      {settings.sources.length > 0 && (
        <Stack title={t('settings.aboutYouSources')}>
          <div>
            {settings.sources.map(({ id, label, available, reason }) => (
              <p key={id} className="hint">
                {available ? t('settings.aboutYouAvailable', { name: label }) : `${label}: ${reason}`}
              </p>
            ))}
          </div>
        </Stack>
      )}
    </Section>
  );
}
