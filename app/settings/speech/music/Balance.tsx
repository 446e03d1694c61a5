import { fetchSpeechBalance, setSpeechBalance } from '~/core/api/speech/speechSettings';
import { useSettings } from '~/settings/page/state/settingsContext';
import { useSetting } from '~/settings/page/state/useSetting';
import { BalanceSection, BalanceSlider } from '~/speech/song/levels/BalanceSlider';

/** The players on this device share the current server's balance, so another server's is kept apart from it. */
function OtherServerBalance() {
  const { value, change, error } = useSetting(fetchSpeechBalance);
  const save = (balance: number) => change({ balance }, () => setSpeechBalance(balance));
  return <BalanceSection balance={{ value: value?.balance, error, save }} />;
}

/** How loud speech is against music, on the server whose settings are shown. */
export function Balance() {
  const { server } = useSettings();
  return server ? <OtherServerBalance /> : <BalanceSlider />;
}
