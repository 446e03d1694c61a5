/*
 * Shows what speech is doing in one line, with two buttons below it: one opens the player sheet
 * held here, the other hands the choice of output to the parent. The player's own record, `now`,
 * decides the state and the title. The dashboard's record stands in for the queue while there is
 * no `now`, and for the target also when `now` names none.
 */
import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { pairingStore } from '~/core/servers/pairingStore';
import { pairingAt } from '~/core/servers/pairings';
import type { Dashboard } from '~/core/sessions/reads/dashboardAnswer';
import { useChanged } from '~/core/sessions/rows/rowStore';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { outputTargetLabel } from '~/lists/home/dashboardRules';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';
import { ThreadLink } from './rowParts';

/**
 * A dynamic import keeps the sheet's code out of this module. The sheet is rendered only while
 * `playerOpen` is true, so closing it unmounts it.
 */
const LazyListeningSheet = lazyPart(async () => (await import('~/speech/sheet/ListeningSheet')).ListeningSheet);

/**
 * The keys are the values of `state` below, which also serve as the dot's class name. Another
 * state needs a text here and a style for the dot.
 */
const stateTexts = { off: 'home.quiet', on: 'home.speaking', paused: 'home.paused' } as const;

interface ListeningLineProps {
  /** The server that reads. */
  server: string;
  /** The dashboard's own record, for as long as the player has none. */
  fallback: Dashboard['speech'];
  onOpenOutput: () => void;
}

/** What speech is doing, with keys to the player and to the choice of output. */
export function ListeningLine({ server, fallback, onOpenOutput }: ListeningLineProps) {
  const t = useTranslate();
  const now = useSpeech((speech) => speech.now);
  const { resetTurns } = useSpeechActions();
  const [playerOpen, setPlayerOpen] = useState(false);
  // A hook can't be skipped, so empty strings stand in while nothing plays; the title is shown
  // only if it isn't empty.
  const { title } = useChanged({ session: now?.session ?? '', title: now?.title ?? '' });
  const serverName = useStore(pairingStore, () => pairingAt(server)?.server.name);

  const playing = now?.paused ? 'paused' : 'on';
  // `live` outranks `paused`: a record that is paused but not live gives 'off'.
  const state = now?.live ? playing : 'off';
  // The fallback applies to the whole record. A `now` with an empty queue gives 0, even if the
  // dashboard's record still lists three entries.
  const waiting = (now ?? fallback).queued.length;
  // Unlike the queue, an empty target in `now` falls through to the dashboard's, hence `||`.
  const target = now?.target || fallback.now.target;

  const openPlayer = () => {
    resetTurns();
    setPlayerOpen(true);
  };
  return (
    <div className="dash-card listening-line">
      <p>
        <span className={`dot ${state}`} />
        <span>
          {t(stateTexts[state])}
          {now?.live && title && (
            <>
              {' · '}
              <b>{now.session ? <ThreadLink thread={now} className="" /> : title}</b>
            </>
          )}
          {waiting > 0 && (
            <span className={now?.queued.some(({ urgent }) => urgent) ? 'urgent' : undefined}>
              {` · ${t('home.waiting', { count: waiting })}`}
            </span>
          )}
        </span>
      </p>
      <div className="dash-chips">
        <button
          type="button"
          className="pill"
          title={t('speech.allControls')}
          aria-expanded={playerOpen}
          onClick={openPlayer}
        >
          {t('home.player')} <ChevronRight aria-hidden />
        </button>
        <button type="button" className="pill" title={t('home.wherePlays')} onClick={onOpenOutput}>
          {target ? t('home.outputOn', { target: outputTargetLabel(t, target, serverName) }) : t('home.output')}
          <ChevronRight aria-hidden />
        </button>
      </div>
      {playerOpen && <LazyListeningSheet onClose={() => setPlayerOpen(false)} />}
    </div>
  );
}
