/*
 * Shows the server's groups of personal fields as one form each, followed by the sources and
 * whether they are available. Loads and saves both run through `take`, which decides how much of
 * an answer may replace the form on screen.
 */
import { fetchPersonalSettings, type PersonalSettings, savePersonalSettings } from '~/core/api/settings/settings';
import { useTranslate } from '~/i18n/runtime';
import { Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/state/settingsContext';
import { Section } from '~/shell/ui/rows/Section';
import { PersonalGroupForm } from './PersonalGroupForm';
import { withGroup } from './personalValues';

/** What the user tells the server about themselves. The server describes every field. */
export function PersonalSettingsForm() {
  const t = useTranslate();
  const { current: at, personal, personalOrder } = useSettings();
  const { data: settings, setData } = personal;
  if (!settings) return null;

  /** Each answer is the whole form. Of a late one only the group counts that it was saved for. */
  const take = async (request: Promise<PersonalSettings>, saved?: string): Promise<void> => {
    // Drawn before the await, so that it marks when the request began and not when its answer
    // came.
    const isNewest = personalOrder();
    const answer = await request;
    // A save answered without groups needs a fresh load to show its result. A load without groups
    // ends here, or it would load again endlessly.
    if (!answer.groups) return saved ? reload() : undefined;
    // If groups A and B are saved in turn and A's answer comes last, only group A is taken from
    // it, and B keeps its newer values. A late load has no group to its name and is dropped.
    if (isNewest()) setData(answer);
    else if (saved) setData((shown) => withGroup(shown, answer, saved));
  };
  const reload = () => take(fetchPersonalSettings({ at }));

  return (
    <Section title={t('settings.aboutYou')} hint={settings.privacy}>
      <p className="hint">{t('settings.aboutYouNote')}</p>
      {settings.groups?.map((group) => (
        <PersonalGroupForm
          key={group.id}
          group={group}
          onSave={(values) => take(savePersonalSettings(values, { at }), group.id)}
          reload={reload}
        />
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
