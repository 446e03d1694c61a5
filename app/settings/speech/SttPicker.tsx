/*
 * Loads the server's speech-to-text settings, lets the user pick a service and type a key for it,
 * and saves both in one request. The loaded settings are the base, and the local pick and key lie
 * over them until a save succeeds. The reply to the save then replaces the loaded settings, so no
 * second load is made here.
 */
import { useState } from 'react';
import { fetchSttSettings, saveSttSettings } from '~/core/api/speech/speechSettings';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import { Keys, Stack } from '~/settings/page/Stack';
import { Field } from '~/shell/ui/Field';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { Key } from '~/shell/ui/Key';
import { SelectRow } from '~/shell/ui/rows/SelectRow';

/** Which service writes down dictation on the server, and its API key. The key is sent once and never comes back. */
export function SttPicker() {
  const t = useTranslate();
  const load = useLoad('stt', fetchSttSettings);
  const action = useAction();
  // Undefined means that the user has not picked anything, and the select then follows the loaded
  // settings.
  const [picked, setPicked] = useState<string>();
  const [key, setKey] = useState('');
  const { data: settings, setData } = load;
  if (!settings) return <Unanswered loads={[load]} />;

  const { choices } = settings;
  const chosen = picked ?? settings.chosen;
  // Undefined when the choice has no entry in the list, as for the extra 'auto' option. The key
  // field is then hidden, and a key typed earlier is not sent.
  const service = choices.find(({ name }) => name === chosen);
  // Looked up by provider, not by the choice: with 'auto' chosen, the line at the top can still
  // name the service that is working.
  const inUse = choices.find(({ name }) => name === settings.provider);
  // A typed key makes the form worth saving even if the service stays the same, which is how a key
  // is replaced.
  const sendsKey = service !== undefined && key !== '';

  const save = () =>
    action.run('save', async () => {
      // If the request fails, the lines below do not run, so the pick and the typed key stay for
      // another try. After a success, clearing the pick lets the select show what the server
      // stored.
      setData(await saveSttSettings(sendsKey ? { chosen, provider: chosen, key } : { chosen }));
      setPicked(undefined);
      setKey('');
    });

  return (
    <Stack onSubmit={save}>
      <p data-testid="stt-now">
        {inUse
          ? t('settings.sttNow', { service: inUse.label, model: settings.model || inUse.model })
          : t('settings.sttNone')}
      </p>
      <SelectRow
        label={t('settings.sttService')}
        value={chosen}
        onChange={setPicked}
        options={[
          { value: 'auto', label: t('settings.sttAuto') },
          ...choices.map((one) => ({
            value: one.name,
            label: dotted(one.label, one.has_key && t('settings.sttHasKey')),
          })),
        ]}
      />
      {service && (
        <Field
          type="password"
          autoComplete="new-password"
          label={t(service.has_key ? 'settings.sttKeyReplace' : 'settings.sttKeyFor', { service: service.label })}
          placeholder={service.has_key ? '••••••••' : undefined}
          value={key}
          onChange={(event) => setKey(event.target.value)}
        />
      )}
      <Keys>
        <Key type="submit" busy={action.busy} disabled={chosen === settings.chosen && !sendsKey}>
          {t(action.busy ? 'settings.sttSaving' : 'settings.sttSave')}
        </Key>
      </Keys>
      <ActionNote of={action} />
      <p className="hint">{t('settings.sttHint')}</p>
    </Stack>
  );
}
