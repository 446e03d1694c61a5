/*
 * Lets the user choose among the music apps that the phone reports, and links to the access
 * setting while access is missing. The list, the target and the access flag form one state in the
 * settings context, and a choice goes through its change function.
 */
import { openHandoffAccess, setHandoffTarget } from '~/core/native/players/musicApp';
import { useTranslate } from '~/i18n/runtime';
import { Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/state/settingsContext';
import { Key } from '~/shell/ui/Key';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';

/** The phone's music app to which the radio hands its songs. */
export function MusicApp() {
  const t = useTranslate();
  const { value: state, change } = useSettings().handoff;
  if (!state) return null;

  const choose = (target: string) => {
    // Copies the whole state because change takes a full one: the app list and access flag must
    // survive a new target.
    const next = { ...state, target };
    // The phone's answer decides the result: the new state if it accepts the target, null if it
    // does not.
    change(next, async () => ((await setHandoffTarget(target)) ? next : null));
  };

  return (
    <Section title={t('settings.musicApp')}>
      <SelectRow
        label={t('settings.musicApp')}
        value={state.target}
        onChange={choose}
        options={[
          { value: '', label: t('settings.musicAppAny') },
          ...state.apps.map((app) => ({ value: app.package, label: app.label })),
        ]}
      />
      <Stack>
        <p className="hint">{t('settings.musicAppHint')}</p>
        <p className="hint">{t(state.access ? 'settings.musicAccessOn' : 'settings.musicAccess')}</p>
        {!state.access && (
          <Key look="link" onClick={openHandoffAccess}>
            {t('settings.allowMusicAccess')}
          </Key>
        )}
      </Stack>
    </Section>
  );
}
