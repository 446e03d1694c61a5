import { fetchSpeechBalance, setSpeechBalance } from '~/core/api/speech/speechSettings';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useSaved } from '~/lib/async/useSaved';
import { setSongLevel } from '~/speech/song/state/songActions';
import { balanceShares } from './levelRules';

/** Loads the speech and media balance (-100 to 100; undefined until loaded), and saves changes to it. */
export function useBalance(enabled = true) {
  const t = useTranslate();
  const loaded = useLoad(enabled ? 'balance' : null, fetchSpeechBalance);
  const saved = useSaved(loaded.data?.balance ?? 0, async (balance) => (await setSpeechBalance(balance)).balance);
  const error = saved.error ?? loaded.error;
  return {
    value: loaded.data && saved.value,
    error: error && (error.message || t('common.couldNotSave')),
    /** Also sets the playing outro to the new music share. */
    save(balance: number) {
      if (balance === saved.value) return;
      void setSongLevel(balanceShares(balance).music);
      saved.set(balance);
    },
  };
}

export type Balance = ReturnType<typeof useBalance>;
