import { useState } from 'react';
import { fetchLanguageSettings, tickAccent, withAccent } from '~/core/api/settings/settings';
import { downloadVoice, fetchVoiceSettings, setSpeechVoice, type Voice } from '~/core/api/speech/voices';
import { usePoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { useSaved } from '~/lib/async/useSaved';
import { voiceRunsOn } from './voiceNames';

const voiceDownloadPollMs = 2_000;

interface Choice {
  mode: string;
  voice?: string;
  missing?: string[];
}

/** A server's voices and reply language, and the three changes to them: the voice, the accents, a download. */
export function useVoiceSettings(server: string) {
  const voices = useLoad('voices', (signal) => fetchVoiceSettings({ server, signal }));
  const languages = useLoad('language', (signal) => fetchLanguageSettings({ server, signal }));
  const [askedDownloads, setAskedDownloads] = useState<readonly string[]>([]);
  const asking = useAction();
  const [lastChange, setLastChange] = useState<'voice' | 'accents' | 'download'>('voice');

  // Kept apart from the list, so that a poll during a download cannot undo a choice that is being saved.
  const choice = useSaved<Choice | undefined>(undefined, async (wanted) => {
    const answer = wanted && (await setSpeechVoice(wanted.mode, wanted.voice, server));
    if (answer) voices.setData(answer);
    return answer;
  });
  const language = useSaved(languages.data, async (wanted) => wanted);

  const isAt = (wanted: string) => voices.data?.providers.some(({ status }) => status === wanted) === true;
  // A server may answer before it begins.
  const isAwaited = ({ name, installed }: Voice) => !installed && askedDownloads.includes(name);
  const downloading = isAt('downloading') || (!isAt('failed') && voices.data?.voices.some(isAwaited) === true);
  const refresh = async (signal: AbortSignal) => {
    const answer = await fetchVoiceSettings({ server, signal });
    if (!signal.aborted) voices.setData(answer);
  };
  const { restart } = usePoller(refresh, () => voiceDownloadPollMs, { enabled: downloading });

  // What was changed since must not hide why another change was refused.
  const errors = { voice: choice.error, accents: language.error, download: asking.error };
  const { mode, voice } = choice.value ?? voices.data ?? { mode: '' };
  return {
    settings: voices.data && { ...voices.data, mode, voice },
    language: language.value,
    loading: voices.loading || languages.loading,
    loadError: voices.error,
    reload() {
      voices.reload();
      languages.reload();
    },
    /** The paired servers that lack the chosen voice. */
    missing: choice.value?.missing ?? [],
    askedDownloads,
    /** A download is being asked for. */
    asking: asking.busy,
    error: errors[lastChange] ?? errors.voice ?? errors.accents ?? errors.download,

    choose(chosen: Voice) {
      setLastChange('voice');
      choice.set({ mode: voiceRunsOn(chosen, mode) ? mode : 'server', voice: chosen.name });
    },
    tickAccent(code: string, on: boolean) {
      setLastChange('accents');
      language.set((now) => now && withAccent(now, code, on), {
        send: () => tickAccent(code, on, { server }),
        field: code,
      });
    },
    download({ name }: Voice) {
      setLastChange('download');
      void asking.run('download', async () => {
        setAskedDownloads((asked) => [...asked, name]);
        restart();
        const answer = await downloadVoice(name, server).catch((error) => {
          setAskedDownloads((asked) => asked.filter((each) => each !== name));
          throw error;
        });
        restart();
        voices.setData(answer);
      });
    },
  };
}

export type VoiceModel = ReturnType<typeof useVoiceSettings>;
