/*
 * Lays out the loaded title page: ratings, a line of facts, the tagline, the next episode, people
 * and related titles. The data comes in whole through `page`, and the only state is whether the
 * lists of people are opened. Texts are worked out in titleFacts, while related rows and the
 * opening of a person are left to the callbacks passed in.
 */
import { useState } from 'react';
import type { WatchItem } from '~/core/api/media/watch';
import type { WatchTitlePage } from '~/core/api/media/watchTitles';
import { openExternal } from '~/core/native/links';
import { formatNumber, useTranslate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { RowSection } from '~/media/ui/lists/MediaRow';
import { PersonRow, type RenderRow } from '~/media/watch/watchRows';
import { Button } from '~/shell/ui/Button';
import { Key } from '~/shell/ui/Key';
import { factsLine, nextEpisodeLine, verdictOf } from './titleFacts';

type Rating = WatchTitlePage['ratings'][number];

/**
 * The same content becomes a button when the rating has a link and a plain span when it has none.
 * `shared` gives both the same class, tooltip and data attributes, so styles and tests need not
 * tell them apart.
 */
function RatingEntry({ rating: { source, label, value, out_of, state, votes, link } }: { rating: Rating }) {
  const t = useTranslate();
  // A state that starts with "certified" counts as fresh and gets the mark "good". An unknown
  // state has no verdict, and then both the mark and the word are left out.
  const verdict = verdictOf(state);
  const shared = {
    className: 'watch-rating',
    title: votes ? t('media.watchRatingVotes', { n: formatNumber(votes) }) : undefined,
    'data-testid': 'watch-rating',
    'data-source': source,
    'data-mark': verdict?.mark,
  };
  // A value of 8.1 with an out_of of 10 reads "8.1/10"; with an out_of of 0 it reads "8.1".
  const content = (
    <>
      <small>{label}</small>{' '}
      <span>
        <b>{value}</b>
        {out_of ? `/${out_of}` : ''} {verdict && t(verdict.word)}
      </span>
    </>
  );
  if (!link) return <span {...shared}>{content}</span>;
  return (
    <Button onClick={() => openExternal(link)} {...shared}>
      {content}
    </Button>
  );
}

/** What critics and audiences think of a title. */
function WatchRatingsRow({ ratings }: { ratings: Rating[] }) {
  const t = useTranslate();
  return (
    <ul className="watch-ratings" aria-label={t('media.watchRatings')} data-testid="watch-ratings">
      {ratings.map((rating) => (
        <li key={`${rating.source} ${rating.label}`}>
          <RatingEntry rating={rating} />
        </li>
      ))}
    </ul>
  );
}

const firstCast = 8;
const firstCrew = 6;
/**
 * The cast opens in full, but the crew stops here even when opened.
 */
const mostCrew = 30;

interface WatchMorePageProps {
  item: WatchItem;
  page: WatchTitlePage;
  /** The tagline that the sheet shows already. */
  shownTagline: string | undefined;
  renderRow: RenderRow;
  onPerson: (id: Id) => void;
}

/** A title's ratings, facts, people and related titles. */
export function WatchMorePage({ item, page, shownTagline, renderRow, onPerson }: WatchMorePageProps) {
  const t = useTranslate();
  // One switch opens both cast and crew. It goes one way: the key that sets it disappears once it
  // is true.
  const [everyone, setEveryone] = useState(false);
  const { ratings, cast, crew, related, next_episode } = page;
  // Empty when the page has no title, and the paragraph is then left out.
  const facts = factsLine(t, item, page);
  const tagline = page.title?.tagline;
  // The key joins id and part because one person can have several entries, such as a writer who
  // also directs. The id alone would then give React two rows with the same key.
  const personRow = (person: { id: Id; name: string; photo: string }, part: string) => (
    <PersonRow key={`${person.id} ${part}`} person={person} sub={part} onOpen={onPerson} />
  );
  return (
    <div className="watch-view" data-testid="watch-more-page">
      {ratings.length > 0 && <WatchRatingsRow ratings={ratings} />}
      {facts && (
        <p className="hint" data-testid="watch-facts">
          {facts}
        </p>
      )}
      {tagline && tagline !== shownTagline && (
        <p className="watch-tagline" data-testid="watch-tagline">
          {tagline}
        </p>
      )}
      {next_episode && <p data-testid="watch-next-episode">{nextEpisodeLine(t, next_episode)}</p>}
      <div className="watch-people">
        <RowSection heading={t('media.watchCast')} testId="watch-cast">
          {(everyone ? cast : cast.slice(0, firstCast)).map((person) => personRow(person, person.character))}
        </RowSection>
        {!everyone && cast.length > firstCast && (
          <Key look="link" onClick={() => setEveryone(true)}>
            {t('media.watchLoadMore')}
          </Key>
        )}
        <RowSection heading={t('media.watchCrew')} testId="watch-crew">
          {crew.slice(0, everyone ? mostCrew : firstCrew).map((person) => personRow(person, person.job))}
        </RowSection>
      </div>
      <RowSection heading={t('media.podcastMoreLike')} testId="watch-related">
        {related.map(renderRow)}
      </RowSection>
    </div>
  );
}
