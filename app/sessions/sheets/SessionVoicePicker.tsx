/*
 * Offers a thread's voices in a select, grouped by accent, with the default voice as the first
 * option. The loaded choice holds both the list and the present voice, and a change replaces it
 * with the server's answer. The voice settings are loaded separately and only decide whether a
 * note about server-only voices is shown.
 */
import { fetchSessionVoice, fetchVoiceSettings, setSessionVoice, type Voice } from '~/core/api/speech/voices';
import { isEdgeVoice, isServerOnlyVoice, providerName, voiceLanguages } from '~/core/speech/voiceNames';
import { languageName } from '~/i18n/languageNames';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { Note } from '~/shell/ui/Note';
import { Select } from '~/shell/ui/rows/Select';

/**
 * Takes its shape from the API call, so it follows any change there.
 */
type VoiceChoice = Awaited<ReturnType<typeof fetchSessionVoice>>;

/**
 * Joins the parts that apply. An Edge voice gets no provider name, and a voice without a label
 * shows its name.
 */
const voiceText = (t: Translate, voice: Voice) =>
  [
    voice.label || voice.name,
    !isEdgeVoice(voice) && providerName(voice.provider),
    isServerOnlyVoice(voice) && t('settings.voiceOnServerOnly'),
  ]
    .filter(Boolean)
    .join(' · ');

/** The voices on offer, in one group per accent. */
function voiceGroups(choice: VoiceChoice) {
  // `voiceLanguages` supplies the grouping; this set then limits each group to names that are in
  // the choice's own list.
  const offered = new Set(choice.voices.map(({ name }) => name));
  const groups = voiceLanguages(choice).flatMap((language) =>
    language.accents.map(({ locale, name, voices }) => ({
      label: languageName(locale, name ? `${language.name} (${name})` : language.name),
      voices: voices.filter((voice) => offered.has(voice.name)),
    })),
  );
  // An accent can lose all its voices to that filter. Dropping it avoids an empty group, and the
  // groups are keyed by their first voice.
  return groups.filter(({ voices }) => voices.length > 0);
}

/**
 * The default may be given without the prefix: `x` matches a voice named `x` or `edge:x`. Without
 * a match or a label, the id itself is shown.
 */
const defaultVoiceName = ({ voices, default_voice: id }: VoiceChoice) =>
  voices.find(({ name }) => name === id || name === `edge:${id}`)?.label || id;

/** Picks the voice that reads one thread. Shows nothing until the server has listed its voices. */
export function SessionVoicePicker({ session }: { session: string }) {
  const t = useTranslate();
  const choice = useLoad([session], () => fetchSessionVoice(session));
  // False until the settings have loaded, so the server note can appear later than the picker.
  const phoneSpeaks = useLoad('settings', () => fetchVoiceSettings()).data?.mode === 'phone';
  const action = useAction();
  if (!choice.data) return null;

  // An empty string is the value of the default option, and `change` turns it back into null for
  // the server.
  const current = choice.data.voice ?? '';
  const groups = voiceGroups(choice.data);
  // Undefined for the default and for a voice that is no longer in the groups. The latter gets an
  // option of its own below, so that the select still has one for its value.
  const chosen = groups.flatMap(({ voices }) => voices).find(({ name }) => name === current);
  const change = (voice: string) =>
    action.run('change', async () => choice.setData(await setSessionVoice(session, voice || null)));
  return (
    <section className="session-voice">
      <h3>{t('settings.voice')}</h3>
      <Select
        aria-label={t('settings.voice')}
        value={current}
        aria-disabled={action.busy || undefined}
        onChange={(event) => change(event.target.value)}
      >
        <option value="">
          {[t('thread.voiceDefault'), defaultVoiceName(choice.data)].filter(Boolean).join(' — ')}
        </option>
        {current && !chosen && <option value={current}>{current}</option>}
        {groups.map(({ label, voices }) => (
          <optgroup key={voices[0]?.name} label={label}>
            {voices.map((voice) => (
              <option key={voice.name} value={voice.name}>
                {voiceText(t, voice)}
              </option>
            ))}
          </optgroup>
        ))}
      </Select>
      {action.error && <Note failed>{t('thread.notChanged', { why: action.error.message })}</Note>}
      <p className="hint">{t('thread.voiceNote')}</p>
      {phoneSpeaks && chosen && isServerOnlyVoice(chosen) && (
        <p className="hint" data-testid="session-voice-server-note">
          {t('settings.voiceThreadServerNote')}
        </p>
      )}
    </section>
  );
}
