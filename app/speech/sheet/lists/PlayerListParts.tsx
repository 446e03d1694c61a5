import type { ReactNode } from 'react';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { Button } from '~/shell/ui/Button';
import { Tabs } from '~/shell/ui/tabs/Tabs';
import './lists.css';

export type PlayerList = 'recent' | 'next';

interface PlayerListTabsProps {
  recent?: ReactNode;
  next?: ReactNode;
  /** How many things wait. */
  count?: number;
  picked?: PlayerList;
  onPick: (list: PlayerList) => void;
}

/** What was played and what comes next: two tabs, or the one list that there is. */
export function PlayerListTabs({ recent, next, count, picked = 'next', onPick }: PlayerListTabsProps) {
  const t = useTranslate();
  if (!next || !recent) return recent || next;
  const tabs = [
    { value: 'recent', label: t('media.recent'), testId: 'player-list-recent' },
    { value: 'next', label: t('media.upNext'), count, testId: 'player-list-next' },
  ] as const;
  return (
    <div className="player-list-tabs" data-list={picked}>
      <Tabs label={formatItems(tabs.map(({ label }) => label))} value={picked} tabs={tabs} onChange={onPick} />
      {picked === 'recent' ? recent : next}
    </div>
  );
}

interface PlayRowProps {
  /** A number or an icon before the title. */
  mark: ReactNode;
  title: string;
  label: string;
  waits?: boolean;
  testId?: string;
  onPlay: () => void;
  /** Details after the title. They stand outside the key, whose label would hide them from a screen reader. */
  children?: ReactNode;
}

/** A row of the player's lists. Its title is the key, and a press anywhere on the row reaches it. */
export const PlayRow = ({ mark, title, label, waits, testId, onPlay, children }: PlayRowProps) => (
  <div className="row-play">
    <span className="row-mark" aria-hidden>
      {mark}
    </span>
    <Button className="row-title" aria-label={label} data-testid={testId} waits={waits} onClick={onPlay}>
      {title}
    </Button>
    {children}
  </div>
);
