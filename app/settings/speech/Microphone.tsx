import { isNative } from '~/core/native/bridge';
import { openVoiceSettings } from '~/core/native/speech/listen';
import { setBlockOffensive, useBlockOffensive } from '~/core/native/speech/offensiveWords';
import { useSttEnabled } from '~/core/net/features/featureHooks';
import { useTranslate } from '~/i18n/runtime';
import { Stack } from '~/settings/page/Stack';
import { Key } from '~/shell/ui/Key';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { dictationModes, setDictationMode, useDictationMode } from '~/speech/dictation/dictationMode';
import { setTidyOfferOn, setVoiceCheckOn, useTidyOfferOn, useVoiceCheckOn } from '~/speech/tidy/switches';
import { SttPicker } from './SttPicker';

/** How what the user says becomes text. */
export function Microphone() {
  const t = useTranslate();
  const checksWords = useVoiceCheckOn();
  const offersTidy = useTidyOfferOn();
  const blocksOffensive = useBlockOffensive();
  const mode = useDictationMode();
  const serverTranscribes = useSttEnabled();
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
      <SwitchRow
        label={t('settings.blockOffensive')}
        hint={t('settings.blockOffensiveHint')}
        checked={blocksOffensive}
        onChange={setBlockOffensive}
      />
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
