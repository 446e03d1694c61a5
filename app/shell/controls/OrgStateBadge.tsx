import { clip } from '~/lib/text';
import './OrgStateBadge.css';

const doneStates = ['DONE', 'CANCELLED', 'CANCELED'];

/** The todo state of an Org item, such as TODO or NEXT; nothing for an item without one. */
export function OrgStateBadge({ state }: { state?: string | null }) {
  if (!state) return null;
  return (
    <span className={`org-state ${doneStates.includes(state) ? 'done' : state.toLowerCase()}`}>{clip(state, 20)}</span>
  );
}
