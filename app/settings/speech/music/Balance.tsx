import { fetchSpeechBalance, setSpeechBalance } from '~/core/api/speech/speechSettings';
import { useSettings } from '~/settings/page/state/settingsContext';
import { useSetting } from '~/settings/page/state/useSetting';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { BalanceSection, BalanceSlider } from '~/speech/song/levels/BalanceSlider';

/** The players on this device share the current server's balance, so another server's is kept apart from it. */
function OtherServerBalance() {
  const { at } = useSettings();
  const { value, change, error, load } = useSetting((signal) => fetchSpeechBalance({ signal, at }));
  const save = (balance: number) => change({ balance }, () => setSpeechBalance(balance, { at }));
  return (
    <>
      <Unanswered loads={[load]} />
      <BalanceSection balance={{ value: value?.balance, error, save }} />
    </>
  );
}

/** How loud speech is against music, on the server whose settings are shown. */
export function Balance() {
  const { server } = useSettings();
  return server ? <OtherServerBalance /> : <BalanceSlider />;
}
