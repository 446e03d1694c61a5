/*
 * Edits copies of a thread's tag lists and reports only how they differ from the lists it opened
 * with. Tags come from the field, from its offers or from the server's suggestions, and all go to
 * the list chosen as `target`, while a chip's removal acts on the list it is shown in. The
 * differences are worked out anew on each render, with text still in the field counted as added,
 * and they decide whether saving is possible.
 */
import { useState } from 'react';
import { suggestSessionTags } from '~/core/api/conversations/sessionMarks';
import { isBridgedSession } from '~/core/model/ids';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { ChoiceSheet } from '~/sessions/ChoiceSheet';
import { PillChoice } from '~/sessions/PillChoice';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { TagChips } from './TagChips';
import { TagField } from './TagField';
import { diffTags, readTyped, type TagsChange, type ThreadTags, withoutTags, withTags } from './tags';

interface TagsSheetProps extends ThreadTags {
  session: string;
  title: string;
  onSave: (change: TagsChange) => void;
  onClose: () => void;
}

/** Edits a thread's tags and, in a chat with a person, that person's. */
export function TagsSheet({ session, title, tags, auto = [], person, onSave, onClose }: TagsSheetProps) {
  const t = useTranslate();
  // Tags that an agent adds while the sheet is open are no change of the user's.
  const [before] = useState({ chat: tags, person: person?.tags ?? [], auto });
  // The working copy. It shares its arrays with `before`, so changes must build new lists and
  // leave the old ones as they are.
  const [lists, setLists] = useState(before);
  // With a person, new tags go to that person until the user picks the chat.
  const [target, setTarget] = useState<'chat' | 'person'>(person ? 'person' : 'chat');
  const [typed, setTyped] = useState('');
  const suggesting = useAction({ quiet: true });

  // Builds on the latest lists, not those of the render that made it, because suggestions arrive
  // after a wait in which chips may have been removed.
  const add = (added: string[]) => setLists((now) => ({ ...now, [target]: withTags(now[target], added) }));
  // Takes the list by name, so removing a chat tag works while `target` is the person.
  const removeFrom = (list: keyof typeof lists) => (tag: string) =>
    setLists((now) => ({ ...now, [list]: withoutTags(now[list], [tag]) }));
  const suggest = () =>
    suggesting.run('suggest', async () => {
      const { tags: suggested } = await suggestSessionTags(session);
      add(suggested);
      // The note appears when the suggestions bring nothing new: with "a" in the list, a suggested
      // "a" gives the note, while "a" and "b" don't.
      if (withoutTags(suggested, lists[target]).length === 0) suggesting.setNote(t('thread.tagAutoNone'));
    });

  const { pending, isBad } = readTyped(typed);
  // Counts typed text as part of the chosen list without changing the state, so it can be saved
  // without being added first.
  const next = { ...lists, [target]: withTags(lists[target], pending) };
  const change = {
    chat: diffTags(before.chat, next.chat),
    person: diffTags(before.person, next.person),
    auto: diffTags(before.auto, next.auto),
  };
  // Going from "a", "b" to "a", "c" adds "c" and removes "b". A tag that was removed and added
  // again leaves no difference, so it doesn't enable saving by itself.
  const isChanged = Object.values(change).some(({ add, remove }) => add.length + remove.length > 0);
  const canSave = !isBad && isChanged;
  const save = () => {
    if (canSave) onSave(change);
  };

  const label = t('thread.tagsTitle');
  // The name is undefined without a person, but the text is used only where there is one.
  const personName = t('thread.tagsPerson', { name: person?.name });
  const keys = (
    <>
      {!isBridgedSession(session) && (
        <Key busy={suggesting.busy} onClick={suggest}>
          {t(suggesting.busy ? 'thread.tagAutoThinking' : 'thread.tagAuto')}
        </Key>
      )}
      <Key look="primary" disabled={!canSave} onClick={save}>
        {t('common.save')}
      </Key>
    </>
  );
  return (
    <ChoiceSheet label={label} title={title} keys={keys} onClose={onClose}>
      {person && <h3>{t('thread.tagsChat')}</h3>}
      <TagChips
        label={label}
        tags={lists.chat}
        auto={lists.auto}
        empty={t('thread.tagsNone')}
        onRemove={removeFrom('chat')}
        onRemoveAuto={removeFrom('auto')}
      />
      {person && (
        <>
          <h3>{personName}</h3>
          <TagChips
            label={personName}
            tags={lists.person}
            labels={withoutTags(person.labels, lists.person)}
            empty={t('thread.tagsNone')}
            onRemove={removeFrom('person')}
          />
          <PillChoice
            label={t('thread.tagAddTo')}
            showLabel
            value={target}
            options={[
              { value: 'chat', label: t('thread.tagsChat') },
              { value: 'person', label: person.name },
            ]}
            onChange={setTarget}
          />
        </>
      )}
      {suggesting.error && <Note failed>{t('thread.tagAutoFailed', { why: suggesting.error.message })}</Note>}
      {suggesting.note && <Note>{suggesting.note}</Note>}
      <TagField
        session={session}
        typed={typed}
        taken={lists[target]}
        onType={setTyped}
        onAdd={(tag) => add([tag])}
        onSave={save}
      />
    </ChoiceSheet>
  );
}
