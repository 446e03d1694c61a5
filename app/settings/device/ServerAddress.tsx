/*
 * Edits and saves the server's address, with an optional connection test afterwards. The typed
 * text and the status live in the settings context, so other parts of the settings can read them.
 * Submitting the form only saves.
 */
import { errorText } from '~/core/net/apiError';
import { saveServerAddress, useCurrentServerBase } from '~/core/pairing/pairings';
import { useTranslate } from '~/i18n/runtime';
import { Keys, Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/state/settingsContext';
import { verbatimInput } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { Section } from '~/shell/ui/rows/Section';

/** The address at which this device looks for its server. */
export function ServerAddress() {
  const t = useTranslate();
  const { setStatus, startTest, typedAddress } = useSettings();
  const inUse = useCurrentServerBase();
  const [typed, setTyped] = typedAddress;

  // Reports failure through the status and its result instead of throwing, so callers must look at
  // the returned boolean.
  const save = async () => {
    try {
      await saveServerAddress(typed);
      setStatus(t('settings.saved'));
      return true;
    } catch (error) {
      setStatus(errorText(error));
      return false;
    }
  };
  const saveAndTest = async () => {
    // The test starts only after a successful save; otherwise it would not be testing the address
    // just typed.
    if (await save()) startTest();
  };

  return (
    <Section title={t('settings.serverAddress')} hint={t('settings.serverAddressHint')}>
      <Stack onSubmit={save}>
        <input
          className="input"
          aria-label={t('settings.serverAddress')}
          inputMode="url"
          {...verbatimInput}
          placeholder={inUse || 'http://host:8781'}
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
        />
        <Keys>
          <Key type="submit">{t('common.save')}</Key>
          <Key onClick={saveAndTest}>{t('settings.saveAndTest')}</Key>
        </Keys>
      </Stack>
    </Section>
  );
}
