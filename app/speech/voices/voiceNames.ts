import type { Voice, VoiceSettings } from '~/core/api/speech/voices';
import { languageName, nameIsCode } from '~/i18n/languageNames';
import type { Translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

const providerNames: Record<string, string> = {
  edge: 'Microsoft',
  google: 'Google',
  kokoro: 'Kokoro',
  piper: 'Piper',
  openai: 'OpenAI',
  qwen: 'Qwen',
  qwen3: 'Qwen3',
  chatterbox: 'Chatterbox',
  orpheus: 'Orpheus',
};

/** Who makes the voices, in the order in which they are listed. */
export const voiceProviders = Object.keys(providerNames);

export const providerName = (id: string) => own(providerNames, id) ?? id.charAt(0).toUpperCase() + id.slice(1);

/** Whether a voice is of the usual provider, which needs no mention. */
export const isEdgeVoice = ({ provider }: Pick<Voice, 'provider'>) => !provider || provider === 'edge';

/** The voices by language and accent; from a server that does not sort them, all in one nameless accent. */
export const voiceLanguages = ({
  voices,
  languages,
}: Pick<VoiceSettings, 'voices' | 'languages'>): VoiceSettings['languages'] =>
  languages.length ? languages : [{ code: '', name: '', accents: [{ locale: '', name: '', voices }] }];

type Places = Pick<Voice, 'where'>;

/** Whether a voice can speak on the "phone" or on the "server". */
export const voiceRunsOn = ({ where }: Places, place: string) => where.includes(place);
export const isServerOnlyVoice = (voice: Places) => voiceRunsOn(voice, 'server') && !voiceRunsOn(voice, 'phone');

export const voiceShortLabel = ({ label }: Pick<Voice, 'label'>) => label.split(' · ', 1)[0] ?? '';

export function voiceGenderLabel(t: Translate, gender: string): string {
  if (gender === 'Female') return t('settings.voiceFemale');
  return gender === 'Male' ? t('settings.voiceMale') : '';
}

/** Says that a voice can speak in one place only. */
export function voiceWhereNote(t: Translate, place: string): string {
  if (place === 'phone') return t('settings.voicePhoneOnly');
  return place === 'server' ? t('settings.voiceServerOnly') : t('settings.voiceOnlyOn', { where: place });
}

const localeOfVoice = /^(?:[^:]*:)?([a-z]{2,3})[-_]([a-z]{2})(?=$|[-_])/i;

/** A locale name from a voice id alone: "en-GB-SoniaNeural" is British English. */
export function voiceLocaleName(t: Translate, voiceId: string): string {
  const [, language = '', region = ''] = localeOfVoice.exec(voiceId) ?? [];
  const locale = `${language.toLowerCase()}-${region.toUpperCase()}`;
  const name = language && languageName(locale, '');
  return name && !nameIsCode(locale, name) ? name : t('settings.voiceDefaultName');
}
