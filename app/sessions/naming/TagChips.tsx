/*
 * Draws tags as list items, singly or as a labelled row made of three groups. The chips keep no
 * state: a click on a remove button passes the tag to the caller, whose new lists then change the
 * row. Each group gets its own handler, so the caller knows which list a tag came from.
 */
import { X } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import './tags.css';

interface TagChipProps {
  tag: string;
  /** Shown before the tag. */
  prefix?: string;
  /** Shown after the tag, in small type. */
  mark?: string;
  hint?: string;
  className?: string;
  /**
   * Without it the chip has no remove button.
   */
  onRemove?: (tag: string) => void;
}

export function TagChip({ tag, prefix, mark, hint, className, onRemove }: TagChipProps) {
  const t = useTranslate();
  return (
    <li className={classNames('tag-chip', className)} title={hint}>
      <span>
        {prefix}#{tag} {mark && <small>{mark}</small>}
      </span>
      {onRemove && (
        <button type="button" aria-label={t('thread.tagRemove', { tag })} onClick={() => onRemove(tag)}>
          <X size="1em" aria-hidden />
        </button>
      )}
    </li>
  );
}

interface TagChipsProps {
  label: string;
  /**
   * Tags must be unique within a list, since each serves as its React key. The same tag may stand
   * in two lists, as these are keyed apart.
   */
  tags: string[];
  auto?: string[];
  /** From the contact card; they cannot be removed. */
  labels?: string[];
  empty?: string;
  onRemove?: (tag: string) => void;
  onRemoveAuto?: (tag: string) => void;
}

/** A row of tags: those the server added, the user's own, then the fixed labels. */
export function TagChips({ label, tags, auto = [], labels = [], empty, onRemove, onRemoveAuto }: TagChipsProps) {
  const t = useTranslate();
  // With no tags there is no list element, only the hint, or nothing if `empty` wasn't given.
  if (auto.length + tags.length + labels.length === 0) return empty && <p className="hint">{empty}</p>;
  return (
    <ul className="tag-chips" aria-label={label}>
      {auto.map((tag) => (
        <TagChip
          key={tag}
          tag={tag}
          className="auto"
          mark={t('thread.tagAutoMark')}
          hint={t('thread.tagAutoHint')}
          onRemove={onRemoveAuto}
        />
      ))}
      {tags.map((tag) => (
        <TagChip key={tag} tag={tag} onRemove={onRemove} />
      ))}
      {labels.map((tag) => (
        <TagChip key={tag} tag={tag} className="fixed" hint={t('thread.tagLabelHint')} />
      ))}
    </ul>
  );
}
