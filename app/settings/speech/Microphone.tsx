/*
 * Draws the settings for voice input: checks on the spoken words, the way of dictating, and the
 * service that transcribes on the server. The switches and the dictation mode are read from hooks
 * and written by plain setters, without a save button. The service and its key are different: they
 * are held as a draft in SttPicker and sent together when its form is submitted.
 */
import { useState } from 'react';
import { fetchSttSettings, saveSttSettings } from '~/core/api/speech/speechSettings';
import { isNative } from '~/core/device/bridge';
import { openVoiceSettings, setBlockOffensive, useBlockOffensive } from '~/core/native/speech/listen';
import { useFeature } from '~/core/net/features/featureHooks';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import { ErrorLine, Keys, Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { Field } from '~/shell/ui/Field';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { Key } from '~/shell/ui/Key';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { dictationModes, setDictationMode, useDictationMode } from '~/speech/dictation/dictationMode';
import { setTidyOfferOn, setVoiceCheckOn, useTidyOfferOn, useVoiceCheckOn } from '~/speech/tidy/tidyOffer';

/**
 * The dictation texts are looked up by a key built from the mode: "phone" needs both
 * settings.dictation.phone and settings.dictation.phoneSub. A new mode must therefore bring two
 * entries here.
 */
export const microphoneTexts = [
  'settings.voiceInput',
  'settings.sttNow',
  'settings.sttNone',
  'settings.sttService',
  'settings.sttAuto',
  'settings.sttHasKey',
  'settings.sttKeyReplace',
  'settings.sttKeyFor',
  'settings.sttSaving',
  'settings.sttSave',
  'settings.sttHint',
  'settings.checkWhatISaid',
  'settings.checkWhatISaidHint',
  'settings.tidyOffer',
  'settings.tidyOfferHint',
  'settings.blockOffensive',
  'settings.blockOffensiveHint',
  'settings.dictation',
  'settings.dictationHint',
  'settings.dictation.phone',
  'settings.dictation.phoneSub',
  'settings.dictation.keyboard',
  'settings.dictation.keyboardSub',
  'settings.dictation.transcribe',
  'settings.dictation.transcribeSub',
  'settings.googleVoiceSettings',
] as const;

/** Which service writes down dictation on the server, and its API key. The key is sent once and never comes back. */
function SttPicker() {
  const t = useTexts(microphoneTexts);
  const { current: server } = useSettings();
  const load = useLoad('stt', () => fetchSttSettings(server));
  const action = useAction();
  // Undefined means that nothing has been picked since the last save, which is not the same as
  // picking "auto".
  const [picked, setPicked] = useState<string>();
  const [key, setKey] = useState('');
  const { data: settings, setData } = load;
  // All hooks are above this return, so their order holds while the settings are still loading.
  if (!settings) return <Unanswered loads={[load]} />;

  const { choices } = settings;
  // The draft wins over the saved choice. With "auto" saved and another service picked, the list
  // shows the pick; once that is cleared, it follows the server again.
  const chosen = picked ?? settings.chosen;
  // "auto" is an extra option of the list below. Unless a service has that very name, none is
  // found here, and the key field is hidden.
  const service = choices.find(({ name }) => name === chosen);
  // This is the service at work, which may differ from the chosen one: under "auto" it tells which
  // service the server uses.
  const inUse = choices.find(({ name }) => name === settings.provider);
  // A key needs a service to belong to. One that was typed before a switch to "auto" stays in the
  // field's state but is not sent.
  const sendsKey = service !== undefined && key !== '';

  const save = () => {
    const job = async () => {
      // Without a new key the request holds the choice alone, so an empty field is never sent as a
      // key. The answer replaces the loaded settings.
      setData(await saveSttSettings(sendsKey ? { chosen, provider: chosen, key } : { chosen }, server));
      // The draft is cleared only after the answer. If the save fails, the pick and the key are
      // still there for another try.
      setPicked(undefined);
      setKey('');
    };
    return action.run('save', job);
  };

  // The save key is disabled while the choice equals the saved one and there is no key to send. A
  // new key for the same service is thus enough to save. The dots in the key field are a mere
  // placeholder, shown when the service has a key.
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
        busy={action.busy}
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
          waits={action.busy}
          value={key}
          onChange={(event) => setKey(event.target.value)}
        />
      )}
      <Keys>
        <Key type="submit" busy={action.busy} disabled={chosen === settings.chosen && !sendsKey}>
          {t(action.busy ? 'settings.sttSaving' : 'settings.sttSave')}
        </Key>
      </Keys>
      <ErrorLine text={action.error?.message} />
      <p className="hint">{t('settings.sttHint')}</p>
    </Stack>
  );
}

/** How what the user says becomes text. */
export function Microphone() {
  const t = useTexts(microphoneTexts);
  const checksWords = useVoiceCheckOn();
  const offersTidy = useTidyOfferOn();
  const blocksOffensive = useBlockOffensive();
  const mode = useDictationMode();
  // SttPicker is mounted only with this feature, so a server without it is not asked for its
  // transcription settings.
  const serverTranscribes = useFeature('stt');
  // The row for offensive words and the link to the voice settings appear only in the native app,
  // as both reach into the phone.
  return (
    <Section title={t('settings.voiceInput')}>
      <SwitchRow
        label={t('settings.checkWhatISaid')}
        hint={t('settings.checkWhatISaidHint')}
        checked={checksWords}
        onChange={setVoiceCheckOn}
      />
      <SwitchRow
        label={t('settings.tidyOffer')}
        hint={t('settings.tidyOfferHint')}
        checked={offersTidy}
        onChange={setTidyOfferOn}
      />
      {isNative() && (
        <SwitchRow
          label={t('settings.blockOffensive')}
          hint={t('settings.blockOffensiveHint')}
          checked={blocksOffensive}
          onChange={setBlockOffensive}
        />
      )}
      <ChoiceList
        label={t('settings.dictation')}
        hint={t('settings.dictationHint')}
        value={mode}
        onChange={setDictationMode}
        options={dictationModes().map((value) => ({
          value,
          label: t(`settings.dictation.${value}`),
          hint: t(`settings.dictation.${value}Sub`),
        }))}
      />
      {serverTranscribes && <SttPicker />}
      {isNative() && (
        <Stack>
          <Key look="link" onClick={openVoiceSettings}>
            {t('settings.googleVoiceSettings')} ↗
          </Key>
        </Stack>
      )}
    </Section>
  );
}
