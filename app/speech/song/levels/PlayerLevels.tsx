import { useTranslate } from '~/i18n/runtime';
import { storedFlag } from '~/lib/store';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { BalanceRow } from './BalanceRow';
import { isValidRange } from './levelRules';
import { MusicBedRange } from './MusicBedRange';
import { PlayerFold } from './PlayerFold';
import { useBalance } from './useBalance';
import { useMusicBedSettings } from './useMusicBedSettings';

const levelsOpen = storedFlag('mivora.playerLevelsOpen', true);

/** The fold with the backing music's level and, with `balance`, the speech and media balance. */
export function PlayerLevels({ balance: withBalance = false }: { balance?: boolean }) {
  const t = useTranslate();
  const balance = useBalance(withBalance);
  const bed = useMusicBedSettings();
  const gain = bed.find('gain_db');
  const failure = <Unanswered loads={[balance.load, bed.load]} />;
  if (balance.value === undefined && !isValidRange(gain)) return failure;
  return (
    <PlayerFold title={t('settings.levels')} openStore={levelsOpen} testId="player-levels">
      {failure}
      <BalanceRow balance={balance} />
      {isValidRange(gain) && (
        <MusicBedRange
          setting={gain}
          send={(value) => bed.save(gain.id, value)}
          error={bed.error}
          testId="player-level"
        />
      )}
    </PlayerFold>
  );
}
