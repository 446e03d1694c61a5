import type { Voice } from '~/core/api/speech/voices';
import { isServerOnlyVoice, voiceRunsOn } from '~/core/speech/voiceNames';
import { sameCode } from '~/i18n/languageNames';

interface VoiceForMode {
  /** The voice to save with the mode; without one the mode is saved alone. */
  send?: string;
  /** The voice to show until the server answers. */
  show?: string;
}

/** Which voice goes with a new place to make speech: the same one if it runs there, else the one closest to it. */
export function voiceForMode(
  { voices, voice }: { voices: Voice[]; voice?: string },
  mode: string,
  account?: { locale: string; language: string },
): VoiceForMode {
  const current = voices.find(({ name }) => name === voice);
  if (current && voiceRunsOn(current, mode)) return { show: voice };
  // The server picks a voice for the phone by itself.
  if (current && mode === 'phone' && isServerOnlyVoice(current)) return {};
  if (!current && (mode === 'phone' || !voice || voice.startsWith('edge:'))) return { show: voice };

  const candidates = voices.filter((other) => voiceRunsOn(other, mode));
  const hasSameLanguage = (other: Voice) =>
    current ? sameCode(other.language, current.language) : sameCode(other.locale.split('-')[0], account?.language);
  const closest =
    candidates.find(({ locale }) => sameCode(locale, (current ?? account)?.locale)) ?? candidates.find(hasSameLanguage);
  return { send: closest?.name, show: closest?.name ?? voice };
}
