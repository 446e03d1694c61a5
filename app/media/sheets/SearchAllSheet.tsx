/*
 * Searches all media from one box and shows a short list for each kind. The typed text is trimmed,
 * loaded with a delay once it is long enough, and the answer is cut into groups in the order of
 * `kinds`. Rows do not play anything: a row and its group's link both call `onSeeAll` with the
 * kind and the searched words.
 */
import { type MediaSearchAnswer, type MediaSearchEntry, searchMedia } from '~/core/api/media/mediaLibrary';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import { searchAllBox } from '~/media/page/MediaPageModel';
import { useTyped } from '~/media/page/mediaContext';
import { kindLabels, type SearchKind } from '~/media/page/tabNames';
import { MediaRow, MediaRows } from '~/media/ui/lists/MediaRow';
import { minSearchLength } from '~/media/ui/lists/search';
import { noteKeysMoved } from '~/shell/gestures/movedKeys';
import { Sheet } from '~/shell/overlay/Sheet';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import './searchAllSheet.css';

/**
 * The cap for a kind, counted over the user's own entries and the found ones together.
 */
const entriesPerGroup = 6;

/**
 * The first text that is not empty wins; the address is the last resort.
 */
const searchEntryText = ({ title, song, name, uri }: MediaSearchEntry) => title || song || name || uri;

/**
 * At most two facts: the first name among the six fields, then the year. Empty ones drop out.
 */
const entryFacts = ({ artist, author, show, channel, teacher, known_for, year }: MediaSearchEntry) =>
  [artist || author || show || channel || teacher || known_for, year].filter(Boolean);

/** The first entries of each kind, the user's own first. */
function searchGroups({ groups }: MediaSearchAnswer, kinds: readonly SearchKind[]) {
  // With 2 own entries and 9 found, the slice keeps both own ones and the first 4 found; `at < 2`
  // then marks the own ones. A kind with 8 own entries shows no found ones.
  return kinds.flatMap((kind) => {
    const { mine = [], found = [] } = groups[kind] ?? {};
    const entries = [...mine, ...found].slice(0, entriesPerGroup).map((entry, at) => ({
      key: at,
      text: searchEntryText(entry),
      facts: entryFacts(entry),
      mine: at < mine.length,
    }));
    // A kind without entries yields nothing, so no bare header appears.
    return entries.length > 0 ? [{ kind, entries }] : [];
  });
}

interface SearchAllSheetProps {
  /** The kinds that the page has a list for. */
  kinds: readonly SearchKind[];
  onSeeAll: (kind: SearchKind, q: string) => void;
  onClose: () => void;
}

/** One search over all media. Every result leads to the list of its kind. */
export function SearchAllSheet({ kinds, onSeeAll, onClose }: SearchAllSheetProps) {
  const t = useTranslate();
  const [query, setQuery] = useTyped(searchAllBox);
  const text = query.trim();
  // A null key means no search while the text is too short. `finally` reports the moved keys after
  // a failure as well, since the rows below the box can change either way.
  const search = useLoad(
    text.length < minSearchLength ? null : text,
    (signal) => searchMedia(text, signal).finally(noteKeysMoved),
    { debounceMs: 500, keepPrevious: 'briefly' },
  );
  const groups = search.data ? searchGroups(search.data, kinds) : [];
  // Prefers the words that the answer belongs to, as the rows on show can still be those of an
  // earlier text while a new search is on its way.
  const seeAll = (kind: SearchKind) => onSeeAll(kind, search.data?.q ?? text);

  return (
    <Sheet label={t('media.searchAll')} className="media-search" testId="media-search" onClose={onClose}>
      <input
        type="search"
        className="input"
        // biome-ignore lint/a11y/noAutofocus: the sheet is opened in order to type
        autoFocus
        aria-label={t('media.searchAll')}
        placeholder={t('media.searchAllPlaceholder')}
        value={query}
        onChange={(event) => setQuery(event.target.value)}
      />
      <LoadState of={search} empty={groups.length === 0 && !search.loading && t('media.searchAllNone')} />
      {groups.map(({ kind, entries }) => (
        <section key={kind} aria-label={t(kindLabels[kind])} data-testid={`media-search-${kind}`}>
          <header>
            <h3 className="media-heading">{t(kindLabels[kind])}</h3>
            <Key look="link" data-testid={`media-search-all-${kind}`} onClick={() => seeAll(kind)}>
              {t('media.searchSeeAll')}
            </Key>
          </header>
          <MediaRows>
            {entries.map((entry) => (
              <MediaRow
                key={entry.key}
                title={entry.text}
                titleKey={{ onClick: () => seeAll(kind) }}
                sub={dotted(...entry.facts, entry.mine && t('media.searchYours'))}
              />
            ))}
          </MediaRows>
        </section>
      ))}
    </Sheet>
  );
}
