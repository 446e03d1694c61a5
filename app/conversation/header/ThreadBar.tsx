import { type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { LazyPersonChip } from '~/conversation/context/lazyPageParts';
import { useLiveField, useThreadPage } from '~/conversation/context/pageContext';
import { usePageServer } from '~/core/net/pageServer';
import { canRename } from '~/core/phone/sync/localServer';
import { isRoom, rowNetworkName } from '~/core/sessions/rows/rowKinds';
import { useTranslate } from '~/i18n/runtime';
import { personPath } from '~/people/personPath';
import { OpenMark } from '~/sessions/OpenMark';
import { ContactAvatar } from '~/shell/controls/avatar/ContactAvatar';
import { Button } from '~/shell/ui/Button';
import { useBadges } from './useBadges';
import { overflows, useFittedTitle } from './useFittedTitle';

/** What a tap on a thread's name does: it opens the person's card, or else the rename sheet, where it has one. */
function useNameAction(onRename: () => void): { label?: string; run?: () => void } {
  const t = useTranslate();
  const navigate = useNavigate();
  const { session, row } = useThreadPage();
  const server = usePageServer();
  const person = row?.contact;
  if (!person?.id) return canRename(session) ? { label: t('thread.rename'), run: onRename } : {};
  return {
    label: t('people.openCard'),
    run: () => void navigate(personPath(person.id, server), { state: { name: person.name } }),
  };
}

interface TitleKeyProps {
  ref: RefObject<HTMLButtonElement | null>;
  /** Shows the whole title rather than what fits in two lines. */
  full: boolean;
  onRename: () => void;
}

function TitleKey({ ref, full, onRename }: TitleKeyProps) {
  const { title, sealed } = useThreadPage();
  const text = useRef<HTMLSpanElement>(null);
  const fitted = useFittedTitle(ref, text, title, full);
  const { label, run } = useNameAction(onRename);
  return (
    <Button
      ref={ref}
      className={full ? 'title-button full' : 'title-button'}
      title={sealed ? undefined : label}
      aria-label={title}
      disabled={sealed || !run}
      onClick={run}
    >
      <span ref={text}>{fitted}</span>
    </Button>
  );
}

/** A room's picture. Where the room's person is not a contact yet, it asks who they are. */
function FaceKey({ onRename }: { onRename: () => void }) {
  const t = useTranslate();
  const { session, title, row, openSheet } = useThreadPage();
  const nameAction = useNameAction(onRename);
  const person = row?.contact;
  const askWho = {
    label: t('thread.roomContactTitle', { name: title }),
    run: () => openSheet({ name: 'roomContact' }),
  };
  const { label, run } = row?.link && !person?.id ? askWho : nameAction;
  const picture = row?.avatar && { url: row.avatar.url, etag: row.avatar.etag ?? undefined };
  return (
    <button
      type="button"
      className="thread-face"
      data-testid="thread-face"
      title={label}
      aria-label={label ?? title}
      disabled={!run}
      onClick={run}
    >
      {person?.id ? (
        <ContactAvatar id={String(person.id)} name={person.name || title} picture={picture} session={session} />
      ) : (
        <ContactAvatar id={session} name={title} photo={null} picture={picture} session={session} />
      )}
    </button>
  );
}

const titleGapPx = 12;
const badgeGapPx = 6;

/** How many badges, from the first on, fit into the room. */
function countFitting(room: number, widths: number[]): number {
  let left = room;
  const firstTooWide = widths.findIndex((width) => {
    left -= width + badgeGapPx;
    return left < 0;
  });
  return firstTooWide < 0 ? widths.length : firstTooWide;
}

/** The free width after the title's last line. */
function roomAfter(title: HTMLElement): number {
  const range = document.createRange();
  range.selectNodeContents(title.firstElementChild ?? title);
  const lastLine = [...range.getClientRects()].at(-1);
  if (!lastLine || !title.parentElement || overflows(title)) return 0;
  return title.parentElement.getBoundingClientRect().right - lastLine.right - titleGapPx;
}

const badgeWidths = (bar: HTMLElement) =>
  [...bar.querySelectorAll<HTMLElement>('[data-place]')]
    .sort((one, other) => Number(one.dataset.place) - Number(other.dataset.place))
    .map((badge) => badge.offsetWidth);

/** How many of a bar's badges show on the title's line. Each badge carries its index as `data-place`. */
function useBadgeFit(bar: RefObject<HTMLElement | null>, title: RefObject<HTMLElement | null>): number {
  const [count, setCount] = useState(0);
  // After every render, since any of them may have changed a badge's width.
  useLayoutEffect(() => {
    const measure = () => {
      // A hidden bar keeps its last arrangement, and so its height for when it returns.
      if (bar.current?.offsetWidth && title.current)
        setCount(countFitting(roomAfter(title.current), badgeWidths(bar.current)));
    };
    measure();
    const sizes = new ResizeObserver(measure);
    for (const element of [bar.current, title.current]) if (element) sizes.observe(element);
    return () => sizes.disconnect();
  });
  return count;
}

/** Says when the page may be behind the thread. */
function Freshness() {
  const t = useTranslate();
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

function WatchingMark() {
  const watching = useLiveField('watching');
  return <OpenMark mark={watching?.streams ? { ...watching, locked: false } : null} />;
}

function TagKeys({ tags }: { tags: string[] }) {
  const t = useTranslate();
  const { openSheet } = useThreadPage();
  return (
    <div className="thread-tags" data-testid="thread-tags">
      {tags.map((tag) => (
        <button
          key={tag}
          type="button"
          title={t('thread.tagsTitle')}
          onClick={() => openSheet({ name: 'action', action: 'tags' })}
        >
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
  const badges = useBadges().map(({ kind, content }, place) => (
    <span key={kind} className="badge-place" data-place={place}>
      {content}
    </span>
  ));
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
