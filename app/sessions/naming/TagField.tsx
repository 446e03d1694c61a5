import { useRef } from 'react';
import { AutoGrowLine } from '~/composer/box/AutoGrowLine';
import { fetchTags } from '~/core/api/conversations/sessionMarks';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { normalizeTag, readTyped, tagSuggestions } from './tags';
import './tags.css';

const maxTyped = 60;

interface TagFieldProps {
  /** The tags in use are those of this thread's server. */
  session: string;
  typed: string;
  /** The tags that cannot be added, because they are there already. */
  taken: string[];
  /** Those that can be added by typing, but aren't offered. */
  unoffered?: string[];
  onType: (text: string) => void;
  onAdd: (tag: string) => void;
  /** Enter was pressed in the blank field. */
  onSave: () => void;
}

/** The field in which a tag is typed, and the tags in use that match it. */
export function TagField({ session, typed, taken, unoffered = [], onType, onAdd, onSave }: TagFieldProps) {
  const t = useTranslate();
  const field = useRef<HTMLTextAreaElement>(null);
  const inUse = useLoad([session], (signal) => fetchTags(session, signal)).data?.tags.map((one) => one.tag) ?? [];
  const suggestions = tagSuggestions(inUse, [...taken, ...unoffered], typed);
  const tag = normalizeTag(typed);
  const { isBad } = readTyped(typed);

  const add = (added: string) => {
    onAdd(added);
    onType('');
    field.current?.focus();
  };
  const onEnter = () => {
    if (tag) add(tag);
    else if (!isBad) onSave();
  };
  return (
    <>
      <div className="tag-field">
        <AutoGrowLine
          ref={field}
          className="input"
          aria-label={t('thread.tagAdd')}
          aria-invalid={isBad}
          placeholder={t('thread.tagAdd')}
          maxLength={maxTyped}
          autoCapitalize="none"
          autoCorrect="off"
          autoComplete="off"
          spellCheck={false}
          enterKeyHint="enter"
          value={typed}
          onChange={(event) => onType(event.target.value)}
          onEnter={onEnter}
        />
        <Key disabled={!tag || taken.includes(tag)} onClick={() => tag && add(tag)}>
          {t('thread.tagAddButton')}
        </Key>
      </div>
      {isBad && <Note failed>{t('thread.tagBad')}</Note>}
      {suggestions.length > 0 && (
        <ul className="tag-chips" aria-label={t('thread.tagSuggestions')}>
          {suggestions.map((one) => (
            <li key={one}>
              <button type="button" className="pill tag-offer" onClick={() => add(one)}>
                + #{one}
              </button>
            </li>
          ))}
        </ul>
      )}
    </>
  );
}
