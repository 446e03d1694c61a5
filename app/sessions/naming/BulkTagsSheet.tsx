/*
 * Gathers tag changes for several threads as two lists, tags to add and tags to take off, and
 * hands them over as one change on save. The chips show the added tags and those found on the
 * rows, while removed ones move to a struck-out list from which they can be restored. The text in
 * the field is held here too, so that saving can include a tag that was typed but not yet added.
 */
import { useState } from 'react';
import type { SessionRow } from '~/core/model/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import { ChoiceSheet } from '~/sessions/ChoiceSheet';
import { Key } from '~/shell/ui/Key';
import { TagChip } from './TagChips';
import { TagField } from './TagField';
import { readTyped, type TagsChange, tagCounts, withoutTags, withTags } from './tags';

interface BulkTagsSheetProps {
  title: string;
  rows: SessionRow[];
  onSave: (change: TagsChange) => void;
  onClose: () => void;
}

/** Adds tags to several threads at once, and takes tags off them. */
export function BulkTagsSheet({ title, rows, onSave, onClose }: BulkTagsSheetProps) {
  const t = useTranslate();
  const [adding, setAdding] = useState<string[]>([]);
  const [removing, setRemoving] = useState<string[]>([]);
  const [typed, setTyped] = useState('');
  const counts = tagCounts(rows);
  // Leaves out tags that have a chip in one of the other two lists, so a tag shows once.
  const present = withoutTags([...counts.keys()], [...adding, ...removing]);
  // With three rows, a tag counted 3 times is on every row and one counted once is not. The second
  // can still be added, which gives it to the other two.
  const onEveryRow = [...counts.keys()].filter((tag) => counts.get(tag) === rows.length);

  const restore = (tag: string) => setRemoving(withoutTags(removing, [tag]));
  const add = (tag: string) => {
    // Keeps a tag from being in both lists, where the change would add and remove it at once.
    restore(tag);
    setAdding(withTags(adding, [tag]));
  };
  const remove = (tag: string) => {
    setAdding(withoutTags(adding, [tag]));
    // A tag that no row has just leaves the added list. One that some rows have goes straight to
    // the removed list, even if its "+" chip was the one clicked.
    if (counts.has(tag)) setRemoving(withTags(removing, [tag]));
  };

  const { pending, isBad } = readTyped(typed);
  const canSave = !isBad && adding.length + removing.length + pending.length > 0;
  const save = () => {
    // Typed text wins over an earlier removal: with "b" removed and "b" in the field, the change
    // adds "b" and removes nothing.
    if (canSave) onSave({ chat: { add: withTags(adding, pending), remove: withoutTags(removing, pending) } });
  };
  // Gives no mark for a tag on every row; otherwise the mark tells how many of the rows have it,
  // such as 1 of 3.
  const shareOf = (tag: string) =>
    onEveryRow.includes(tag) ? undefined : t('threads.bulkTagShare', { n: counts.get(tag), count: rows.length });

  const label = t('thread.tagsTitle');
  const saveKey = (
    <Key look="primary" disabled={!canSave} onClick={save}>
      {t('common.save')}
    </Key>
  );
  return (
    <ChoiceSheet label={label} title={title} keys={saveKey} onClose={onClose}>
      <p className="hint">{t('threads.bulkTagsNote')}</p>
      {adding.length + present.length === 0 ? (
        <p className="hint">{t('thread.tagsNone')}</p>
      ) : (
        <ul className="tag-chips" aria-label={label}>
          {adding.map((tag) => (
            <TagChip key={tag} tag={tag} prefix="+ " onRemove={remove} />
          ))}
          {present.map((tag) => (
            <TagChip key={tag} tag={tag} mark={shareOf(tag)} onRemove={remove} />
          ))}
        </ul>
      )}
      {removing.length > 0 && (
        <ul className="tag-chips" aria-label={t('threads.bulkTagsRemoved')}>
          {removing.map((tag) => (
            <li key={tag}>
              <button type="button" className="pill tag-offer" onClick={() => restore(tag)}>
                <s>#{tag}</s> ↺
              </button>
            </li>
          ))}
        </ul>
      )}
      <TagField
        session={rows[0]?.session ?? ''}
        typed={typed}
        taken={[...adding, ...withoutTags(onEveryRow, removing)]}
        unoffered={onEveryRow}
        onType={setTyped}
        onAdd={add}
        onSave={save}
      />
    </ChoiceSheet>
  );
}
