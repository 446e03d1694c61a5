import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { type Store, storedFlag, useStore } from '~/lib/store';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { Note } from '~/shell/ui/Note';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { BalanceRow, MusicBedRange } from './LevelRows';
import { isValidRange } from './levelRules';
import { useBalance, useMusicBedSettings } from './levelSettings';
import './levels.css';

interface PlayerFoldProps {
  title: string;
  /** Keeps whether the fold is open. */
  openStore: Store<boolean>;
  testId: string;
  children: ReactNode;
}

/** A group of settings in a full player that can be folded away. Its content exists only while it is open. */
function PlayerFold({ title, openStore, testId, children }: PlayerFoldProps) {
  const open = useStore(openStore);
  return (
    <details
      className="player-fold"
      open={open}
      data-testid={testId}
      data-no-sheet-drag
      onToggle={(event) => openStore.set(event.currentTarget.open)}
    >
      <summary>
        {title}
        <ChevronDown />
      </summary>
      {open && children}
    </details>
  );
}

const levelsOpen = storedFlag('mivora.playerLevelsOpen', true);

/** The fold with the backing music's level and, with `balance`, the speech and media balance. */
export function PlayerLevels({ balance: withBalance = false }: { balance?: boolean }) {
  const t = useTranslate();
  const server = useSpeech(replyServer);
  const balance = useBalance(withBalance ? server : null);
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

const singOpen = storedFlag('mivora.playerSingOpen', true);

/** Intro, outro and tune, in the order in which they are listed. */
const switchIds = ['sing_in', 'vocal', 'tune'];

/** The fold that switches the songs before and after replies; nothing on a server without outros. */
export function SingSettings() {
  const t = useTranslate();
  const bed = useMusicBedSettings();
  if (bed.find('vocal')?.kind !== 'bool') return null;
  const switches = switchIds.flatMap((id) => bed.find(id) ?? []).filter(({ kind }) => kind === 'bool');
  const tune = bed.find('tune');
  return (
    <PlayerFold title={t('speech.singItOut')} openStore={singOpen} testId="player-sing">
      {switches.map(({ id, label, hint, value }) => (
        <div key={id} title={hint} onPointerDownCapture={preventWhileKeyboardUp}>
          <SwitchRow
            label={label}
            checked={value === true}
            busy={bed.saving}
            onChange={(on) => bed.save(id, on)}
            testId={`player-sing-${id}`}
          />
        </div>
      ))}
      {tune?.value === true && tune.hint && (
        <p className="hint" data-testid="player-sing-hint">
          {tune.hint}
        </p>
      )}
      {bed.error && <Note failed>{bed.error}</Note>}
    </PlayerFold>
  );
}
