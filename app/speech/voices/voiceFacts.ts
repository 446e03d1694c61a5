/*
 * Works out what can be done with a voice and puts it into words. `voiceFacts` comes first and its
 * result feeds `voiceNotes`, so the keys of a row and its text rest on the same judgement. Nothing
 * is stored, and the same input gives the same facts.
 */
import type { Voice, VoiceSettings } from '~/core/api/speech/voices';
import { formatNumber, type Translate } from '~/i18n/runtime';
import type { ListedVoice } from './voiceGroups';
import {
  isEdgeVoice,
  isServerOnlyVoice,
  providerName,
  voiceGenderLabel,
  voiceRunsOn,
  voiceWhereNote,
} from './voiceNames';

type VoiceProvider = VoiceSettings['providers'][number];

/** From this ratio of render time to speech time on, a voice is called slower than speech. */
const slowRatio = 1.5;

/** The attribution that a provider's licence asks for. */
export const providerCredit = (provider: VoiceProvider | undefined) =>
  /\bllama\b/i.test(provider?.licence ?? '') ? 'Built with Llama' : '';

/**
 * Uses decimal units: 80,000,000 bytes become 80 MB, and 1,500,000,000 are 1,500 megabytes and so
 * become 1.5 GB.
 */
function formatVoiceSize(bytes: number): string {
  const megabytes = bytes / 1e6;
  return megabytes >= 1_000
    ? formatNumber(megabytes / 1_000, { style: 'unit', unit: 'gigabyte', maximumFractionDigits: 1 })
    : formatNumber(megabytes, { style: 'unit', unit: 'megabyte', maximumFractionDigits: 0 });
}

/** What can be done with a voice, and how its download stands. `asked` names the downloads started on this page. */
export function voiceFacts(voice: Voice, settings: VoiceSettings, asked: readonly string[]) {
  // A voice without a provider counts as edge. The provider may be absent from the list; every
  // status test below is then false.
  const provider = settings.providers.find(({ id }) => id === (voice.provider || 'edge'));
  const missing = !voice.installed;
  // A voice as large as its provider's whole download comes with all the others. The `Boolean`
  // test keeps two unknown sizes from counting as equal.
  const wholePack =
    Boolean(provider?.size_bytes) && voice.size_bytes === provider?.size_bytes && provider?.status !== 'ready';
  // The server reports downloads by provider, not by voice.
  const ownDownload = missing && (wholePack || asked.includes(voice.name));
  // Holds for every voice of the provider, so their download keys wait, while `downloading` marks
  // only those whose own download this is.
  const providerBusy = provider?.status === 'downloading';
  const downloading = ownDownload && providerBusy;
  // A voice that runs only on the server is selectable in any mode, because choosing it switches
  // the mode to "server".
  return {
    provider,
    wholePack,
    providerBusy,
    downloading,
    failed: ownDownload && provider?.status === 'failed',
    canDownload: missing && settings.providers.length > 0 && settings.can_download,
    selectable: voice.installed && (voiceRunsOn(voice, settings.mode) || isServerOnlyVoice(voice)),
    playable: voice.installed && (Boolean(voice.sample) || isEdgeVoice(voice) || voice.provider === 'google'),
  };
}

export type VoiceFacts = ReturnType<typeof voiceFacts>;

function speedNote(t: Translate, { live, rtf }: Voice): string {
  if (live || rtf === undefined) return '';
  // Rounding cannot give "1×" here, as 1.5 already rounds to 2. A ratio of 2.6 reads as 3, and 1.4
  // gets the milder note.
  return rtf >= slowRatio ? t('settings.voiceSlow', { n: formatNumber(Math.round(rtf)) }) : t('settings.voiceBarely');
}

function downloadNotes(t: Translate, voice: Voice, { provider, wholePack, downloading, failed }: VoiceFacts) {
  if (voice.installed) return [];
  if (downloading) {
    if (provider?.progress === undefined) return [t('settings.voiceDownloadingBare')];
    const pct = formatNumber(provider.progress, { style: 'percent', maximumFractionDigits: 0 });
    return [t('settings.voiceDownloading', { pct })];
  }
  // An unknown size becomes an empty text, which `voiceNotes` filters out along with a false
  // `failed`.
  const size = voice.size_bytes ? formatVoiceSize(voice.size_bytes) : '';
  return [
    t('settings.voiceNotInstalled'),
    wholePack ? t('settings.voiceSizeAll', { size, provider: providerName(provider?.id ?? '') }) : size,
    failed && t('settings.voiceDownloadFailed', { why: provider?.error ?? '' }),
  ];
}

/** The line under a voice's name. */
export const voiceNotes = (t: Translate, { voice, accent }: ListedVoice, facts: VoiceFacts, makingSample: boolean) =>
  [
    voiceGenderLabel(t, voice.gender),
    accent,
    voice.installed && !facts.selectable && voiceWhereNote(t, voice.where[0] ?? 'phone'),
    isServerOnlyVoice(voice) && t('settings.voiceOnServer'),
    speedNote(t, voice),
    ...downloadNotes(t, voice, facts),
    makingSample && t('settings.voiceMakingSample'),
  ]
    .filter(Boolean)
    .join(' · ');
