import { ArrowDownUp, Funnel, type LucideIcon } from 'lucide-react';
import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useTranslate } from '~/i18n/runtime';
import { observeWidth } from '~/lib/dom/layout';
import { isTakenByInputMethod, keepFocus } from '~/shell/gestures/keyboard';
import { closeTouchKeyboard } from '~/shell/gestures/searchKey';
import { Button } from '~/shell/ui/Button';
import { Key } from '~/shell/ui/Key';
import { DictateButton } from './mic/DictateButton';
import './listTools.css';

interface ToolKeyProps {
  label: string;
  open: boolean;
  onClick: () => void;
  ref?: Ref<HTMLButtonElement>;
}

/** A key that opens a menu beside it. */
const MenuKey = ({
  label,
  open,
  className,
  icon: Icon,
  ...rest
}: ToolKeyProps & { className: string; icon: LucideIcon }) => (
  <Button className={`${className} icon-key`} title={label} aria-haspopup="menu" aria-expanded={open} {...rest}>
    <Icon width="1.15em" height="1.15em" aria-hidden="true" focusable="false" />
    <span className="visually-hidden">{label}</span>
  </Button>
);

/** Opens the filters of a list; `on` while one is active. */
export const FilterButton = ({ on, ...rest }: ToolKeyProps & { on: boolean }) => (
  <MenuKey className={on ? 'filter-button on' : 'filter-button'} icon={Funnel} {...rest} />
);

/** Opens a list's sort options. */
export const SortButton = (props: ToolKeyProps) => <MenuKey className="sort-button" icon={ArrowDownUp} {...props} />;

interface FilterChipProps {
  label: string;
  onClear: () => void;
  /** Shown after the label. */
  children?: ReactNode;
}

/** A filter that is active, with a key that removes it. */
export function FilterChip({ label, onClear, children }: FilterChipProps) {
  const remove = useTranslate()('chats.spaceRemove', { name: label });
  return (
    <span className="filter-chip space-chip">
      <span className="space-chip-name">{label}</span>
      {children}
      <button type="button" className="space-chip-x" aria-label={remove} title={remove} onClick={onClear}>
        ×
      </button>
    </span>
  );
}

interface GrowSearchBoxProps {
  value: string;
  placeholder: string;
  onChange: (text: string) => void;
  className?: string;
  autoFocus?: boolean;
  inputRef?: Ref<HTMLTextAreaElement>;
}

function fitHeight(box: HTMLTextAreaElement | null): void {
  if (!box) return;
  box.style.height = 'auto';
  box.style.height = `${box.scrollHeight}px`;
}

/** A single-line search box that wraps and grows to show a long query in full. */
function GrowSearchBox({ value, placeholder, onChange, className = '', autoFocus, inputRef }: GrowSearchBoxProps) {
  const box = useRef<HTMLTextAreaElement>(null);
  useImperativeHandle(inputRef, () => box.current as HTMLTextAreaElement, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text is measured in the box
  useLayoutEffect(() => fitHeight(box.current), [value]);
  useEffect(() => (box.current ? observeWidth(box.current, () => fitHeight(box.current)) : undefined), []);

  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    if (isTakenByInputMethod(event)) return;
    if (event.key === 'Enter') {
      event.preventDefault();
      // Otherwise the focus stays, so that the arrow keys go on from here to the results.
      closeTouchKeyboard(event.currentTarget);
    }
    if (event.key === 'Escape') {
      // Escape is consumed when it clears text, so the surrounding sheet stays open.
      if (value) event.stopPropagation();
      onChange('');
    }
  };
  return (
    <textarea
      ref={box}
      className={`grow-box ${className}`.trim()}
      rows={1}
      value={value}
      placeholder={placeholder}
      aria-label={placeholder}
      spellCheck={false}
      enterKeyHint="search"
      // biome-ignore lint/a11y/noAutofocus: the caller knows that the user came here to search
      autoFocus={autoFocus}
      onChange={(event) => onChange(event.target.value.replace(/\s*[\r\n]+\s*/g, ' '))}
      onKeyDown={onKeyDown}
    />
  );
}

export interface FilterPill {
  key: string;
  label: string;
  clear: () => void;
}

interface SearchProps {
  query: string;
  setQuery: (text: string) => void;
  placeholder: string;
  id?: string;
  boxClass?: string;
  inputClass?: string;
  autoFocus?: boolean;
  inputRef?: Ref<HTMLTextAreaElement>;
}

interface ListToolsBarProps extends SearchProps {
  filterRef: Ref<HTMLButtonElement>;
  filterLabel: string;
  filterOpen: boolean;
  onFilter: () => void;
  /** The filters that are active. */
  pills: FilterPill[];
  onClearAll: () => void;
  sortRef: Ref<HTMLButtonElement>;
  sortLabel: string;
  sortOpen: boolean;
  onSort: () => void;
  /** Replaces the search box. */
  box?: ReactNode;
  /** Rendered after the search box. */
  search?: ReactNode;
}

/** A search box with a key that empties it, or takes the words by voice. */
export function SearchField(props: SearchProps) {
  const { query, setQuery, placeholder, id, boxClass = '', inputClass, autoFocus, inputRef } = props;
  const clear = useTranslate()('messages.clearFilter');
  const clearText = ({ detail, currentTarget }: MouseEvent<HTMLButtonElement>) => {
    setQuery('');
    // From the keyboard, the next letters belong in the box. A finger may want to read the list.
    if (detail === 0) currentTarget.closest('label')?.control?.focus();
  };
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the search box is its control
    <label id={id} className={`room-filter ${boxClass}`.trim()}>
      <GrowSearchBox
        value={query}
        onChange={setQuery}
        placeholder={placeholder}
        className={inputClass}
        autoFocus={autoFocus}
        inputRef={inputRef}
      />
      {query ? (
        <button
          type="button"
          className="clear-text"
          aria-label={clear}
          title={clear}
          onPointerDownCapture={keepFocus}
          onClick={clearText}
        >
          ×
        </button>
      ) : (
        <DictateButton onHeard={setQuery} prompt={placeholder} />
      )}
    </label>
  );
}

/** The filter and sort menus of a `ListToolsBar`, of which one at most is open. The bar takes the `keys`. */
export function useListMenus() {
  const [open, setOpen] = useState<'filter' | 'sort'>();
  const toggle = (menu: 'filter' | 'sort') => setOpen(open === menu ? undefined : menu);
  const keys = {
    filterRef: useRef<HTMLButtonElement>(null),
    filterOpen: open === 'filter',
    onFilter: () => toggle('filter'),
    sortRef: useRef<HTMLButtonElement>(null),
    sortOpen: open === 'sort',
    onSort: () => toggle('sort'),
  };
  return { keys, open, close: () => setOpen(undefined) };
}

/** The tools above a list, and under them the filters that are active. */
export function ListToolsBar({ filterRef, sortRef, pills, onClearAll, ...props }: ListToolsBarProps) {
  const t = useTranslate();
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
