/*
 * Lays out a row with the filter key, the search box and the sort key, and under it a chip for
 * each active filter. The components keep no state of their own here: query, open flags and pills
 * come from the caller, and each tap or edit goes back through a callback, to return as new props.
 */
import type { ReactNode, Ref } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { keepFocus } from '~/shell/gestures/keyboard';
import { Key } from '~/shell/ui/Key';
import { FilterChip } from './FilterChip';
import { GrowSearchBox } from './GrowSearchBox';
import { FilterButton, SortButton } from './toolKeys';
import './listTools.css';

export interface FilterPill {
  /**
   * Identifies the chip in the React list, so it must be unique among the pills.
   */
  key: string;
  label: string;
  clear: () => void;
}

interface SearchProps {
  query: string;
  setQuery: (text: string) => void;
  placeholder: string;
  /**
   * Set on the label around the box, as is `boxClass`; `inputClass` goes to the text area itself.
   */
  id?: string;
  boxClass?: string;
  inputClass?: string;
  autoFocus?: boolean;
}

/**
 * `box` is applied with `??`, so null or undefined keeps the built-in search field, while `false`
 * leaves its place empty. The search props are required even when `box` replaces the field.
 */
interface ListToolsBarProps extends SearchProps {
  filterRef: Ref<HTMLButtonElement>;
  filterLabel: string;
  filterOpen: boolean;
  onFilter: () => void;
  /** The filters that are active. */
  pills: FilterPill[];
  /**
   * Offered only with two or more pills, since a single one has its own key for removal.
   */
  onClearAll: () => void;
  sortRef: Ref<HTMLButtonElement>;
  sortLabel: string;
  sortOpen: boolean;
  onSort: () => void;
  /** Replaces the search box. */
  box?: ReactNode;
  /** Rendered after the search box. */
  search?: ReactNode;
  /**
   * Rendered last in the row, after the sort key.
   */
  end?: ReactNode;
}

/**
 * One place serves two keys: Clear while there is text, dictation while there is none. Dictated
 * words can therefore go straight to `setQuery` without being joined to earlier text, and the
 * first typed character unmounts the dictation key. The placeholder also names the box and serves
 * as the dictation prompt.
 */
function SearchField({ query, setQuery, placeholder, id, boxClass = '', inputClass, autoFocus }: SearchProps) {
  const clear = useTranslate()('messages.clearFilter');
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the search box is its control
    <label id={id} className={`room-filter ${boxClass}`.trim()}>
      <GrowSearchBox
        value={query}
        onChange={setQuery}
        placeholder={placeholder}
        className={inputClass}
        autoFocus={autoFocus}
      />
      {query ? (
        <button
          type="button"
          className="clear-text"
          aria-label={clear}
          title={clear}
          onPointerDownCapture={keepFocus}
          onClick={() => setQuery('')}
        >
          ×
        </button>
      ) : (
        <DictateButton onHeard={setQuery} prompt={placeholder} />
      )}
    </label>
  );
}

/** The tools above a list, and under them the filters that are active. */
export function ListToolsBar({ filterRef, sortRef, pills, onClearAll, ...props }: ListToolsBarProps) {
  const t = useTranslate();
  // The filter key is lit whenever there are pills, so the caller passes no separate flag. With no
  // pills the second row is left out altogether, not rendered empty.
  return (
    <>
      <div className="list-tools list-bar">
        <FilterButton
          ref={filterRef}
          label={props.filterLabel}
          open={props.filterOpen}
          on={pills.length > 0}
          onClick={props.onFilter}
        />
        {props.box ?? <SearchField {...props} />}
        {props.search}
        <SortButton ref={sortRef} label={props.sortLabel} open={props.sortOpen} onClick={props.onSort} />
        {props.end}
      </div>
      {pills.length > 0 && (
        <div className="filter-pills space-chips" data-testid="filter-pills">
          {pills.map(({ key, label, clear }) => (
            <FilterChip key={key} label={label} onClear={clear} />
          ))}
          {pills.length > 1 && (
            <Key look="link" className="space-chips-clear" onClick={onClearAll}>
              {t('chats.spacesClearAll')}
            </Key>
          )}
        </div>
      )}
    </>
  );
}
