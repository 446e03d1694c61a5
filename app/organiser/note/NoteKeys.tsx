import { useTranslate } from '~/i18n/runtime';
import { Pill } from '~/shell/ui/Pill';
import { ScrollStrip } from '~/shell/ui/tabs/ScrollStrip';
import type { NoteHeading } from './noteHeading';
import { doneStateFor, type OrgConfig, orgStatesFor } from './orgConfig';
import './noteKeys.css';

/** What a sheet over the note asks for. */
export type NoteAsk = 'scheduled' | 'deadline' | 'priority' | 'place';

interface NoteKeysProps {
  heading: NoteHeading;
  path: string;
  config: OrgConfig;
  /** Whether there is another file that it can go to. */
  canMove: boolean;
  /** An empty state removes it. */
  onState: (state: string) => void;
  onAsk: (what: NoteAsk) => void;
}

/** Changes the heading that a note begins with: its state at once, all else through a sheet. */
export function NoteKeys({ heading, path, config, canMove, onState, onAsk }: NoteKeysProps) {
  const t = useTranslate();
  const { open, done } = orgStatesFor(config, path);
  const doneState = doneStateFor(config, path);
  // The one that is pressed most must not be hidden at the row's end.
  const states = [doneState, ...[...open, ...done].filter((state) => state !== doneState)];
  const { priority } = heading;
  return (
    <div className="note-keys">
      <ScrollStrip chosen={heading.state}>
        <div className="pills">
          {states.map((state) => {
            const on = state === heading.state;
            // A second tap would take the state away again, or move a repeating task on twice.
            return (
              <Pill key={state} on={on} data-sure onClick={() => onState(on ? '' : state)}>
                {state === doneState ? `✓ ${t('org.doneKey')}` : state}
              </Pill>
            );
          })}
        </div>
      </ScrollStrip>
      <ScrollStrip>
        <div className="pills">
          <Pill onClick={() => onAsk('scheduled')}>{t('org.schedule')}</Pill>
          <Pill onClick={() => onAsk('deadline')}>{t('org.deadlineDate')}</Pill>
          <Pill onClick={() => onAsk('priority')}>
            {priority ? t('org.priorityIs', { priority }) : t('org.priorityMenu')}
          </Pill>
          {canMove && <Pill onClick={() => onAsk('place')}>{t('org.moveTo')}</Pill>}
        </div>
      </ScrollStrip>
    </div>
  );
}
