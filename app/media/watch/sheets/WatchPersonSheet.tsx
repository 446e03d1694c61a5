/*
 * Shows one person with a short biography and a searchable list of credits. The person page is
 * loaded once per id and again after a write; typing only filters what is already here, through
 * creditParts. The name, facts, biography and credits all come from that one answer, so they
 * appear together.
 */
import { useState } from 'react';
import { fetchWatchPerson } from '~/core/api/media/watchTitles';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { RowSection } from '~/media/ui/lists/MediaRow';
import { MediaArt } from '~/media/ui/MediaArt';
import { OutsideKey } from '~/media/ui/OutsideKey';
import { initialOf } from '~/media/ui/ProfileCard';
import { useReloadAfterWrite } from '~/media/watch/useWatchWriter';
import type { RenderRow } from '~/media/watch/watchRows';
import { Sheet } from '~/shell/overlay/Sheet';
import { Button } from '~/shell/ui/Button';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { creditParts, foldedBiography, personFacts } from './credits';

/**
 * Folds a long text behind a button that toggles it. The text itself decides whether there is
 * anything to toggle.
 */
function Biography({ text }: { text: string }) {
  const [open, setOpen] = useState(false);
  const folded = foldedBiography(text);
  const shared = { className: 'watch-prose', 'data-testid': 'watch-person-bio' };
  // foldedBiography returns a short text unchanged, so equality means that nothing was cut. A text
  // of 259 characters stays a plain paragraph; one of 260 is cut at 240, gets an ellipsis and
  // becomes a button.
  if (folded === text) return <p {...shared}>{text}</p>;
  return (
    <Button aria-expanded={open} onClick={() => setOpen(!open)} {...shared}>
      {open ? text : folded}
    </Button>
  );
}

interface WatchPersonSheetProps {
  id: Id;
  /**
   * Reloads the page when it changes, so that the credits show what a write has altered.
   */
  again: number;
  renderRow: RenderRow;
  onBack?: () => void;
  onClose: () => void;
}

/** An actor or a crew member, with their movies and shows. */
export function WatchPersonSheet({ id, again, renderRow, onBack, onClose }: WatchPersonSheetProps) {
  const t = useTranslate();
  const [query, setQuery] = useState('');
  // The query is not part of the key, so typing sends no request.
  const load = useLoad([id], (signal) => fetchWatchPerson(id, signal));
  useReloadAfterWrite(again, load.reload);
  const page = load.data;
  const person = page?.person;
  // The general word stands in as heading and label while the page loads, and also for a person
  // whose name is empty.
  const name = person?.name || t('media.watchPeople');
  // Once the page is there this has four parts, even when the query matches nothing. That is why
  // the message for no results looks at the credits of each part and not at the number of parts.
  // Before that it is empty, and no headings are drawn.
  const parts = page ? creditParts(t, page, query) : [];

  return (
    <Sheet
      label={name}
      className="watch-sheet"
      testId="watch-person"
      title={<span data-testid="watch-person-name">{name}</span>}
      onBack={onBack}
      backTestId="watch-back"
      onClose={onClose}
    >
      <LoadState of={load} />
      {person && (
        <div className="watch-sheet-head">
          <MediaArt src={person.photo} kind="person" shape="poster">
            {initialOf(person.name)}
          </MediaArt>
          <div>
            <p data-testid="watch-person-line">{personFacts(t, person)}</p>
            {person.known_titles.length > 0 && (
              <p className="hint" data-testid="watch-person-known">
                {t('media.watchKnownFor', { titles: formatItems(person.known_titles) })}
              </p>
            )}
          </div>
        </div>
      )}
      {person?.biography && <Biography text={person.biography} />}
      {page && (
        <input
          className="input"
          type="search"
          value={query}
          placeholder={t('media.watchFilmFind')}
          aria-label={t('media.watchFilmFind')}
          data-testid="watch-person-find"
          onChange={(event) => setQuery(event.target.value)}
        />
      )}
      {page && (
        <LoadState
          empty={parts.every(({ credits }) => credits.length === 0) && t('media.watchListsNone')}
          typed={query}
        />
      )}
      {parts.map(({ heading, credits }) => (
        <RowSection key={heading} heading={heading} count={credits.length} testId="watch-person-part">
          {credits.map(renderRow)}
        </RowSection>
      ))}
      <KeyRow>
        {person?.url && <OutsideKey url={person.url}>{t('media.watchOpenTrakt')}</OutsideKey>}
        <Key onClick={() => onClose()}>{t('common.close')}</Key>
      </KeyRow>
    </Sheet>
  );
}
