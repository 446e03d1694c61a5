/*
 * Lays out the header of a thread and shares its badges between two rows. The badges are drawn
 * with their index, useBadgeFit measures them against the room after the title, and the count it
 * returns decides which stay beside the title and which go below. Session data comes from the page
 * context, while the title's ref and the rename action come from the caller.
 */
import { type ReactNode, type RefObject, useRef } from 'react';
import { LazyPersonChip } from '~/conversation/thread/page/lazyPageParts';
import { useLiveField, useThreadPage } from '~/conversation/thread/page/pageContext';
import { isRoom, rowNetworkName } from '~/core/sessions/rows/rowKinds';
import { useTranslate } from '~/i18n/runtime';
import { OpenMark } from '~/sessions/OpenMark';
import { useBadgeFit } from './badges/useBadgeFit';
import { useBadges } from './badges/useBadges';
import { FaceKey, TitleKey } from './TitleKey';

/** Says when the page may be behind the thread. */
function Freshness() {
  const t = useTranslate();
  // Stale wins over polling: a page that shows old content says so, however its updates arrive.
  const stale = useLiveField('stale');
  const polling = useLiveField('transport') === 'poll';
  if (stale) return <span className="hint">{t('thread.updating')}</span>;
  if (!polling) return null;
  return (
    <span className="hint" title={t('thread.pollingHint')}>
      {t('thread.polling')}
    </span>
  );
}

/**
 * Shows a mark only while something streams the thread, and then always as unlocked, whatever the
 * live field says.
 */
function WatchingMark() {
  const watching = useLiveField('watching');
  return <OpenMark mark={watching?.streams ? { ...watching, locked: false } : null} />;
}

/**
 * Each tag opens the same sheet for the whole set. The tag itself is the React key, so the list
 * must hold no duplicates.
 */
function TagKeys({ tags }: { tags: string[] }) {
  const t = useTranslate();
  const { openSheet } = useThreadPage();
  return (
    <div className="thread-tags" data-testid="thread-tags">
      {tags.map((tag) => (
        <button key={tag} type="button" title={t('thread.tagsTitle')} onClick={() => openSheet({ name: 'tags' })}>
          #{tag}
        </button>
      ))}
    </div>
  );
}

interface ThreadBarProps {
  open: boolean;
  /** The menu spot and back key, while there is no section bar to hold them. */
  keys: ReactNode;
  titleKey: RefObject<HTMLButtonElement | null>;
  onRename: () => void;
  /** The tips. */
  children: ReactNode;
}

/** The thread's picture, title, badges and tags. Badges that don't fit beside the title go into the row below it. */
export function ThreadBar({ open, keys, titleKey, onRename, children }: ThreadBarProps) {
  const { session, row, sealed } = useThreadPage();
  const bar = useRef<HTMLElement>(null);
  // The place is the index in the full list and stays the same in either row. The lower row puts
  // the context badge first, so document order can't be relied on when the widths are read back.
  const badges = useBadges().map(({ kind, content }, place) => (
    <span key={kind} className="badge-place" data-place={place}>
      {content}
    </span>
  ));
  // Starts at 0 and is set once the badges are laid out. With 100px of room and widths of 40, 40
  // and 30, each plus a gap of 6, 54 and then 8 are left and the third doesn't fit, so the count
  // is 2.
  const fitting = useBadgeFit(bar, titleKey);
  const below = badges.slice(fitting);
  const room = isRoom(row) ? row : undefined;
  return (
    <header ref={bar} className="bar thread-bar">
      {keys}
      {room && !sealed && <FaceKey onRename={onRename} />}
      <div className="thread-heading">
        <div className="title-line">
          <h1>
            <TitleKey ref={titleKey} full={open} onRename={onRename} />
          </h1>
          <span className="title-extras">{badges.slice(0, fitting)}</span>
        </div>
        <div className="thread-labels">
          <div className={open ? 'thread-sub open' : 'thread-sub'}>
            {room && (
              <span className="hint" data-testid="thread-network">
                {rowNetworkName(room)}
              </span>
            )}
            {room && !sealed && <LazyPersonChip session={session} />}
            {below.filter(({ key }) => key === 'context')}
            <Freshness />
            {!sealed && <WatchingMark />}
            {below.filter(({ key }) => key !== 'context')}
          </div>
          {!sealed && row?.tags?.length ? <TagKeys tags={row.tags} /> : null}
        </div>
      </div>
      {children}
    </header>
  );
}
