/*
 * Picks the sheet that fits `ask` and connects its answer to the matching method of `changes`.
 * Each sheet gets the same `busy`, `outcome` and `onClose`, and each answer passes through
 * `closeAfter`, which decides whether the sheet goes away. Priority has its own small sheet here,
 * since a tap on an option is already the whole answer; places and dates have sheets with a form.
 */
import type { ReactNode } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { ChoiceMenu, ChoiceSheet } from '~/sessions/ChoiceSheet';
import { MenuRadios } from '~/shell/overlay/MenuItem';
import { WaitingContext } from '~/shell/ui/Button';
import { DateSheet } from './DateSheet';
import type { NoteAsk } from './NoteKeys';
import type { NoteHeading } from './noteHeading';
import type { OrgConfig } from './orgConfig';
import { PlaceSheet } from './PlaceSheet';
import type { HeadingChanges } from './useHeadingChanges';
import './noteSheets.css';

interface PrioritySheetProps {
  priority: string;
  busy: boolean;
  outcome: ReactNode;
  onChoose: (priority: string) => void;
  onClose: () => void;
}

function PrioritySheet({ priority, busy, outcome, onChoose, onClose }: PrioritySheetProps) {
  const t = useTranslate();
  const label = t('org.priority');
  // The first of each pair is the value handed to `onChoose`, the second is what is shown. An
  // empty value stands for no priority.
  const options: [string, string][] = [
    ['A', t('org.priorityA')],
    ['B', 'B'],
    ['C', 'C'],
    ['', t('org.priorityNone')],
  ];
  return (
    <ChoiceSheet label={label} onClose={onClose}>
      <WaitingContext value={busy}>
        <ChoiceMenu label={label}>
          <MenuRadios options={options} value={priority} onChoose={onChoose} />
        </ChoiceMenu>
      </WaitingContext>
      <p className="hint">{t('org.priorityHint')}</p>
      {outcome}
    </ChoiceSheet>
  );
}

interface NoteSheetProps {
  ask: NoteAsk;
  heading: NoteHeading;
  places: OrgConfig['refileTargets'];
  changes: HeadingChanges;
  /** Why the last change was refused. */
  outcome: ReactNode;
  onClose: () => void;
}

/** Asks for what changes a heading. It stays open, with what was chosen, until the server has accepted that. */
export function NoteSheet({ ask, heading, places, changes, outcome, onClose }: NoteSheetProps) {
  // A change that resolves to false leaves the sheet mounted, so its fields keep what was entered
  // and `outcome` can tell why.
  const closeAfter = async (change: Promise<boolean>) => {
    if (await change) onClose();
  };
  const sheet = { busy: changes.action.busy, outcome, onClose };
  if (ask === 'priority')
    return (
      <PrioritySheet
        {...sheet}
        priority={heading.priority}
        onChoose={(priority) => closeAfter(changes.setPriority(priority))}
      />
    );
  if (ask === 'place')
    return <PlaceSheet {...sheet} places={places} onMove={(to, date) => closeAfter(changes.move(to, date))} />;
  // Only `scheduled` and `deadline` are left here. Stamps name their kind in capitals, so
  // `deadline` is looked up as `DEADLINE`; if there is none, the sheet starts without a present
  // date.
  return (
    <DateSheet
      {...sheet}
      kind={ask}
      present={heading.planning.find(({ kind }) => kind === ask.toUpperCase())}
      onSave={(date, time) => closeAfter(changes.setDate(ask, date, time))}
    />
  );
}
