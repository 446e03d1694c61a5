/*
 * Lists the user's add-ons, suggests others and adds one by its address. The list is part of the
 * watch settings that other sections share, so an answer from the server is merged into them and
 * not kept here. Adding and removing run through one action, whose busy state holds back the other
 * keys and whose result shows below the address field. The exported component is keyed by
 * useServiceKey, so a change of that key mounts a fresh section without the old typed text or
 * error.
 */
import { useState } from 'react';
import { addWatchAddon, removeWatchAddon, type WatchSettings } from '~/core/api/media/watch';
import { openLink } from '~/core/native/links';
import { useServiceKey } from '~/core/net/routing/serviceServers';
import { useAction } from '~/lib/async/useAction';
import type { Id } from '~/lib/data/fields';
import { emptyIfStill } from '~/lib/text';
import { AddressField, Keys, Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import { Section } from '~/shell/ui/rows/Section';

export const stremioTexts = [
  'settings.stremioAddons',
  'settings.stremioAddonsHint',
  'settings.stremioAddonsNone',
  'settings.stremioAddonAdd',
  'common.remove',
  'settings.stremioAddonsExamples',
  'settings.stremioAddonSuggest',
  'settings.stremioAddonAddress',
  'common.add',
  'settings.stremioAddonAddressHint',
] as const;

function Addons() {
  const t = useTexts(stremioTexts);
  const { data: settings, setData } = useSettings().watch;
  const [typed, setTyped] = useState('');
  const action = useAction();
  // The hooks stand above this return, since React needs them to run in the same order on every
  // render.
  if (!settings) return null;

  const { busy } = action;
  // A suggestion disappears once an add-on with exactly the same address is in the list, and comes
  // back when that one is removed.
  const suggestions = settings.suggested.filter(
    ({ address }) => !settings.addons.some((one) => one.address === address),
  );

  // Takes only the add-ons from the answer. The other watch settings, such as open_in, are changed
  // by other sections and may be newer here than in this answer.
  const take = ({ addons }: WatchSettings) => setData((now) => ({ ...now, addons }));
  const remove = (id: Id, name: string) => action.run('remove', async () => take(await removeWatchAddon(id)), name);
  const add = (address: string) => {
    // The field is cleared after the answer has been taken, so a failed add keeps the address for
    // another try. emptyIfStill is handed the address that was sent, because a suggestion can be
    // added while something else is typed, and that text should stay.
    const job = async () => {
      take(await addWatchAddon(address));
      setTyped(emptyIfStill(address));
    };
    return action.run('add', job, address);
  };

  return (
    <Section title={t('settings.stremioAddons')}>
      <p className="hint">{t('settings.stremioAddonsHint')}</p>
      {settings.addons.length === 0 && <p>{t('settings.stremioAddonsNone')}</p>}
      {settings.addons.map(({ id, name, address, install, web }) => (
        <Stack key={id}>
          <div>
            <h3>{name}</h3>
            <p className="hint">{address}</p>
          </div>
          <Keys>
            <Key waits={busy} onClick={() => openLink(install, web)}>
              {t('settings.stremioAddonAdd')}
            </Key>
            <GrantKeys of={id}>
              <Key look="danger" waits={busy} onClick={() => remove(id, name)}>
                {t('common.remove')}
              </Key>
            </GrantKeys>
          </Keys>
        </Stack>
      ))}
      {suggestions.length > 0 && (
        <Stack>
          <p>{t('settings.stremioAddonsExamples')}</p>
          {suggestions.map(({ name, address, note }) => (
            <Keys key={address}>
              <Key waits={busy} onClick={() => add(address)}>
                {t('settings.stremioAddonSuggest', { name })}
              </Key>
              <span className="hint">{note}</span>
            </Keys>
          ))}
        </Stack>
      )}
      <Stack onSubmit={() => add(typed)}>
        <AddressField
          label={t('settings.stremioAddonAddress')}
          placeholder="https://…/manifest.json"
          value={typed}
          onChange={setTyped}
        />
        <Keys>
          <Key type="submit" disabled={!typed.trim()} waits={busy}>
            {t('common.add')}
          </Key>
        </Keys>
        <p className="hint">{t('settings.stremioAddonAddressHint')}</p>
        <ActionNote of={action} />
      </Stack>
    </Section>
  );
}

/** The add-ons with which the server finds streams for a title. */
export const StremioAddons = () => <Addons key={useServiceKey()} />;
