import { addedBlocks } from '~/core/git/changes';
import './git.css';

const places = [0, 1, 2, 3, 4];

/** How much of a change was added and how much removed, at a glance. */
export function GitBlocks({ added, removed }: { added: number; removed: number }) {
  if (!added && !removed) return null;
  const adds = addedBlocks(added, removed);
  return (
    <span className="git-blocks" aria-hidden="true">
      {places.map((place) => (
        <i key={place} className={place < adds ? 'add' : 'del'} />
      ))}
    </span>
  );
}
