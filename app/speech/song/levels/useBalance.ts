import { fetchSpeechBalance, setSpeechBalance } from '~/core/api/speech/speechSettings';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useSaved } from '~/lib/async/useSaved';
import { useStore } from '~/lib/store';
import { setSongLevel } from '~/speech/song/state/songActions';
import { balanceShares } from './levelRules';
import { sharedSetting } from './sharedSetting';

const shared = sharedSetting(fetchSpeechBalance);

const send = async (balance: number) => (await shared.save(setSpeechBalance(balance))).balance;

/** Loads the speech and media balance (-100 to 100; undefined until loaded), and saves changes to it. */
export function useBalance(enabled = true) {
  const t = useTranslate();
  const loaded = useLoad(enabled ? 'balance' : null, shared.load);
  const known = useStore(shared.store);
  const saved = useSaved(known?.balance ?? 0, send, async (error) => (await shared.readAgain(error))?.balance);
  const error = saved.error ?? (known ? undefined : loaded.error);
  return {
    /** Why there is no value, and how to try again. */
    load: { ...loaded, error: known ? undefined : loaded.error },
    value: enabled && known ? saved.value : undefined,
    error: error && (error.message || t('common.couldNotSave')),
    /** Also sets the playing outro to the new music share. */
    save(balance: number) {
      if (balance === saved.value) return;
      void setSongLevel(balanceShares(balance).music);
      saved.set(balance);
    },
  };
}

export type Balance = Omit<ReturnType<typeof useBalance>, 'load'>;
