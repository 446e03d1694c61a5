/*
 * Draws one space as a checkbox row with its name and counts; it holds no state, so a tick shows
 * only once the parent passes a new `chosen`.
 */
import type { SpaceChip } from '~/sessions/chats/spaces';
import { MailCount, SpaceCounts } from './counts';

interface SpaceRowProps {
  chip: SpaceChip;
  name: string;
  /**
   * Zero leaves the mail count out.
   */
  mail: number;
  chosen: boolean;
  onToggle: () => void;
}

/** One space that can be ticked. */
export const SpaceRow = ({ chip, name, mail, chosen, onToggle }: SpaceRowProps) => (
  <label className="space-row">
    <input type="checkbox" checked={chosen} onChange={onToggle} />
    <span className="space-row-name">{name}</span>
    <SpaceCounts tally={chip.tally} />
    {mail > 0 && <MailCount n={mail} />}
  </label>
);
