/*
 * Draws the search box and the filter and sort menus for a list of spaces. The text and the view
 * belong to the parent; the only state kept here is which menu is open. An edit to the view goes
 * through change, which builds a complete new view and hands it to setView, and the next render
 * shows it from the props.
 */
import { useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { FilterButton, FilterChip, SortButton } from '~/shell/controls/ListToolsBar';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { hideLabel, hideOptions, type SpaceKind, type SpacesView, spaceSortLabels, spaceSorts } from './spacesView';

/**
 * The box is controlled: what it shows changes only when the parent passes a new text.
 */
interface SpaceFinderProps {
  text: string;
  onChange: (text: string) => void;
}

/** The box that finds a space by its name. */
export function SpaceFinder({ text, onChange }: SpaceFinderProps) {
  const label = useTranslate()('chats.spacesFind');
  // Dictated words take the same path as typed ones, through onChange, and the one label serves as
  // placeholder, accessible name and dictation prompt.
  return (
    <div className="room-filter">
      <input
        type="search"
        className="grow-box"
        value={text}
        placeholder={label}
        aria-label={label}
        enterKeyHint="search"
        onChange={(event) => onChange(event.target.value)}
      />
      <DictateButton onHeard={onChange} prompt={label} />
    </div>
  );
}

interface SpacesToolsProps extends SpaceFinderProps {
  /**
   * Picks the half of the view that is edited and the hide options on offer.
   */
  kind: SpaceKind;
  view: SpacesView;
  setView: (view: SpacesView) => void;
}

/** Filter, search and sort controls for the spaces of one kind. */
export function SpacesTools({ kind, view, setView, ...finder }: SpacesToolsProps) {
  const t = useTranslate();
  // One value for both menus, so that they cannot be open together.
  const [open, setOpen] = useState<'none' | 'filter' | 'sort'>('none');
  const { hide, sort } = view[kind];
  // Copies the view instead of altering it in place, so that React sees a new value. For groups, a
  // change of sort to 'name' keeps the groups' hide list and the whole project half.
  const change = (changed: Partial<SpacesView[SpaceKind]>) =>
    setView({ ...view, [kind]: { ...view[kind], ...changed } });
  const toggle = (menu: 'filter' | 'sort') => setOpen(open === menu ? 'none' : menu);

  // Ticking a filter goes through hideOptions rather than appending, which keeps their fixed
  // order: with 'chosen' on, ticking 'empty' gives ['empty', 'chosen']. The filter menu stays open
  // for more ticks, and the pills remain after it closes.
  return (
    <>
      <div className="list-tools" data-testid="spaces-bar">
        <FilterButton
          label={t('chats.spacesFilterKey')}
          open={open === 'filter'}
          on={hide.length > 0}
          onClick={() => toggle('filter')}
        />
        <SpaceFinder {...finder} />
        <SortButton
          label={t('chats.spacesSortKey', { sort: t(spaceSortLabels[sort]) })}
          open={open === 'sort'}
          onClick={() => toggle('sort')}
        />
      </div>
      {open === 'filter' && (
        <fieldset className="space-options filter-menu" aria-label={t('chats.spacesFilterKey')}>
          {hideOptions[kind].map((option) => (
            <label key={option} className="space-row">
              <input
                type="checkbox"
                checked={hide.includes(option)}
                onChange={({ target }) =>
                  change({
                    hide: hideOptions[kind].filter((one) => (one === option ? target.checked : hide.includes(one))),
                  })
                }
              />
              {t(hideLabel(kind, option))}
            </label>
          ))}
        </fieldset>
      )}
      {open === 'sort' && (
        <fieldset
          className="space-options sort-menu"
          aria-label={t('chats.spacesSortKey', { sort: t(spaceSortLabels[sort]) })}
        >
          {spaceSorts.map((option) => (
            <label key={option} className="space-row">
              <input
                type="radio"
                name="spaces-sort"
                checked={option === sort}
                // A press on the one that is chosen closes the options too.
                onClick={() => setOpen('none')}
                onChange={() => change({ sort: option })}
              />
              {t(spaceSortLabels[option])}
            </label>
          ))}
        </fieldset>
      )}
      {hide.length > 0 && (
        <div className="filter-pills space-chips" data-testid="spaces-pills">
          {hide.map((option) => (
            <FilterChip
              key={option}
              label={t(hideLabel(kind, option))}
              onClear={() => change({ hide: hide.filter((other) => other !== option) })}
            />
          ))}
        </div>
      )}
    </>
  );
}
