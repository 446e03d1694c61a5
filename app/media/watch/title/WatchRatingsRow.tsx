/*
 * Draws a title's ratings as a list, one entry per source and label. The pair forms the React key,
 * so one source may appear with several labels as long as these differ.
 */
import type { WatchTitlePage } from '~/core/api/watch/watchTitles';
import { openLink } from '~/core/native/links';
import { formatNumber, useTranslate } from '~/i18n/runtime';
import { Button } from '~/shell/ui/Button';
import { verdictOf } from './titleFacts';

type Rating = WatchTitlePage['ratings'][number];

function RatingEntry({ rating: { source, label, value, out_of, state, votes, link } }: { rating: Rating }) {
  const t = useTranslate();
  // The state may have no verdict; the mark attribute and the word after the value are then left
  // out.
  const verdict = verdictOf(state);
  // Both forms of the entry, plain text and button, take these same attributes. Zero or missing
  // votes give no tooltip.
  const shared = {
    className: 'watch-rating',
    title: votes ? t('media.watchRatingVotes', { n: formatNumber(votes) }) : undefined,
    'data-testid': 'watch-rating',
    'data-source': source,
    'data-mark': verdict?.mark,
  };
  // The scale is added only when there is one: a value of 7.8 with `out_of` 10 reads "7.8/10", and
  // with 0 or nothing just "7.8".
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
    <Button onClick={() => openLink(link)} {...shared}>
      {content}
    </Button>
  );
}

/** What critics and audiences think of a title. */
export function WatchRatingsRow({ ratings }: { ratings: Rating[] }) {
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
