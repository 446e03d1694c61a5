import { Link } from 'react-router';
import type { NewsEntry } from '~/core/api/server/news';
import { threadPath } from '~/core/net/links/threadLinks';
import { loadCachedTargets } from '~/core/sessions/cachedLists';
import { useKnownSession } from '~/core/sessions/rows/knownSessions';
import { formatCalendarDay } from '~/i18n/formatCalendarDay';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import './news.css';

const openEntries = 5;

/** The day with which an id begins, or the id if it has none. */
const newsDateLabel = (id: string) =>
  formatCalendarDay(id.slice(0, 10), { day: 'numeric', month: 'short', year: 'numeric' }) ?? id;

const cachedTitle = async (session: string) =>
  (await loadCachedTargets())?.sessions.find((row) => row.session === session)?.title;

/** A link to the conversation in which a change was asked for, if this device knows it. */
function NewsFrom({ session, onOpen }: { session: string; onOpen?: () => void }) {
  const t = useTranslate();
  const known = useKnownSession(session)?.title;
  const cached = useLoad(known ? null : [session], () => cachedTitle(session));
  const title = known || cached.data;
  if (!title) return null;
  return (
    <p className="news-from" data-testid="news-from">
      <Link className="link" to={threadPath(session)} state={{ title }} onClick={() => onOpen?.()}>
        {t('about.newsFrom', { title })}
      </Link>
    </p>
  );
}

interface NewsListProps {
  news: readonly NewsEntry[];
  /** Called when the user follows a link to a conversation. */
  onOpen?: () => void;
}

/** Release notes in the order given: the first few open, the others folded away. */
export function NewsList({ news, onOpen }: NewsListProps) {
  const t = useTranslate();
  const earlier = news.slice(openEntries);
  const renderEntry = ({ id, items, from }: NewsEntry) => (
    <section key={id}>
      <h3>{newsDateLabel(id)}</h3>
      <ul>
        {items.map((item) => (
          <li key={item} lang="en">
            {item}
          </li>
        ))}
      </ul>
      {from && <NewsFrom session={from} onOpen={onOpen} />}
    </section>
  );
  if (news.length === 0) return null;
  return (
    <div className="news-list">
      {news.slice(0, openEntries).map(renderEntry)}
      {earlier.length > 0 && (
        <details data-testid="news-earlier">
          <summary>{t('about.earlier', { count: String(earlier.length) })}</summary>
          {earlier.map(renderEntry)}
        </details>
      )}
    </div>
  );
}
