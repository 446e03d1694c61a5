/*
 * Declares the settings entries for this device and its current server, along with links to the
 * pages for devices, people and services. Two entries draw their content in place, while the
 * others only carry a route. The address form keeps its unsaved text in the shared settings state,
 * falls back to the stored address, and reports success or failure through the shared status. Its
 * second key starts the test only after a save that worked.
 */
import { errorText } from '~/core/model/apiError';
import { pairingStore } from '~/core/servers/pairingStore';
import { saveServerAddress, useCurrentServerBase } from '~/core/servers/pairings';
import { storedServerBase } from '~/core/servers/serverBase';
import { useStore } from '~/lib/store';
import { Keys, Stack } from '~/settings/page/Stack';
import { type SettingsSection, useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { serverOrderTexts } from '~/settings/sections/orderLists';
import { ThisDevice, thisDeviceTexts } from '~/settings/sections/ThisDevice';
import { verbatimInput } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { Section } from '~/shell/ui/rows/Section';

const serverAddressTexts = [
  'settings.serverAddress',
  'settings.saved',
  'settings.serverAddressHint',
  'common.save',
  'settings.saveAndTest',
] as const;

/** The address at which this device looks for its current server. */
function ServerAddress() {
  const t = useTexts(serverAddressTexts);
  const { setStatus, startTest, typedAddress } = useSettings();
  const inUse = useCurrentServerBase();
  const [lastTyped, setTyped] = typedAddress;
  const stored = useStore(pairingStore, storedServerBase);
  // Typed text counts only while the server in use is the one it was typed under. Text entered
  // with server A in use is ignored once B takes over, and the field shows the stored address
  // again. Clearing the field still counts as typing, so it can stay empty.
  const typed = lastTyped?.inUse === inUse ? lastTyped.text : stored;

  // Turns a failure into a status message and a false result instead of throwing, because
  // saveAndTest needs the outcome to decide whether to go on.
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
    // Waiting for the save matters: without it the test could run against the address from before.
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
          onChange={(event) => setTyped({ inUse, text: event.target.value })}
        />
        <Keys>
          <Key type="submit">{t('common.save')}</Key>
          <Key onClick={saveAndTest}>{t('settings.saveAndTest')}</Key>
        </Keys>
      </Stack>
    </Section>
  );
}

export const deviceSections: SettingsSection[] = [
  {
    id: 'this-device',
    words: [...thisDeviceTexts, ...serverOrderTexts],
    Content: ThisDevice,
  },
  {
    id: 'server-address',
    words: serverAddressTexts,
    // Without a pairing the form shows even outside advanced mode, so an address can still be
    // entered then.
    shows: ({ advanced, pairing }) => advanced || !pairing,
    Content: ServerAddress,
  },
  {
    id: 'devices',
    followsChoice: true,
    words: ['devices.title'],
    shows: ({ managesDevices }) => managesDevices,
    to: '/settings/devices',
  },
  {
    id: 'people-access',
    followsChoice: true,
    words: ['peopleAccess.title', 'peopleAccess.hint', 'peopleAccess.addLabel'],
    // The link stays hidden until this data is there; the entry itself names no load for it.
    shows: ({ peopleAccess }) => peopleAccess.data,
    to: '/settings/people-view',
  },
  {
    id: 'services',
    words: ['settings.services', 'settings.servicesHint', 'services.homeChoice', 'services.deviceChoice'],
    shows: ({ offers }) => offers.services,
    to: '/settings/services-view',
  },
];
