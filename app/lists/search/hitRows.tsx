/*
 * Draws one row for each kind of search hit: threads, messages, documents and memory items, and a
 * heading for hits grouped by thread. Every row takes its hit and the `HitContext` that the whole
 * answer shares. Thread and message hits bring the ranges to mark with them, while for documents
 * and memory the ranges are computed here from the shared terms. `HitPlace` and `HitServer` give
 * the rows a common way to say where a hit comes from.
 */
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { HighlightedText } from '~/conversation/find/HighlightedText';
import { withQuery } from '~/core/net/call';
import { threadPath } from '~/core/net/links/threadLinks';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { matchRanges } from '~/core/search/matchWords';
import type { DocHit, MemoryHits, MessageHit, TextRanges, ThreadHit } from '~/core/search/searchAnswer';
import { useProjectLabel } from '~/core/sessions/projects';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { type TextKey, type Translate, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { classNames } from '~/lib/dom/classNames';
import { clip, showDirectionMarks } from '~/lib/text';
import { hitTime } from './shownHits';

/** What every row of one answer shares. */
export interface HitContext {
  /** The words to mark. */
  terms: string[];
  /** The device's time in ms. */
  now: number;
  /**
   * Runs on a click on a row's link, before the router navigates, so it can still act on the page
   * that is being left.
   */
  onOpen: () => void;
}

interface HitProps<Hit> {
  hit: Hit;
  context: HitContext;
}

/**
 * Draws nothing for a hit without a server, so callers can pass the field on unchecked.
 */
const HitServer = ({ server }: Pick<ThreadHit, 'server'>) =>
  server && (
    <span className="hit-server" data-testid="hit-server">
      {server.name}
    </span>
  );

interface HitPlaceProps extends Partial<Pick<ThreadHit, 'server'>> {
  project: string;
  /** The matched ranges of the project's key. */
  match?: TextRanges;
  /**
   * Badges or other marks that stand after the project and the server.
   */
  children?: ReactNode;
}

/** Where a hit is. On a phone this stands under the title. */
function HitPlace({ project, match = [], server, children }: HitPlaceProps) {
  const projectLabel = useProjectLabel();
  // An empty project gives an empty label, and its span is left out. The ranges count characters
  // of the key, so they are used below just when the label is the key itself. If a key `team/app`
  // were shown as `app`, a range over characters 5 to 8 would point past the label's end.
  const label = project && projectLabel(project);
  return (
    <span className="hit-place">
      {label && (
        <span className="hit-project">
          <HighlightedText text={label} match={label === project ? match : []} />
        </span>
      )}
      <HitServer server={server} />
      {children}
    </span>
  );
}

/**
 * A thread without a title goes by the first eight characters of its session id. The time is
 * chosen with a ternary, because `at &&` would print a bare 0 for a time of zero. The title also
 * travels in the link's state, where the opened page can read it.
 */
export function ThreadHitRow({ hit, context: { now, onOpen } }: HitProps<ThreadHit>) {
  const t = useTranslate();
  const { session, title, project, recap, match, at } = hit;
  return (
    <li>
      <Link className="hit" to={threadPath(session)} state={{ title }} onClick={onOpen}>
        <span className="hit-head">
          <span className="hit-title">
            <HighlightedText text={title || session.slice(0, 8)} match={match.title} />
          </span>
          <HitPlace project={project} match={match.project} server={hit.server}>
            {hit.live && <span className="badge live">{t('search.live')}</span>}
            {hit.archived && <span className="badge">{t('search.archived')}</span>}
          </HitPlace>
          {at ? <span className="hit-end">{hitTime(at, now)}</span> : null}
        </span>
        {recap && (
          <span className="hit-text quiet">
            <HighlightedText text={recap} match={match.recap} />
          </span>
        )}
      </Link>
    </li>
  );
}

/**
 * Roles are plain strings, so one may come that has no entry here; `speakerOf` then shows the
 * role's own text.
 */
const roleLabels: Record<string, TextKey> = { user: 'search.whoUser', assistant: 'search.whoAssistant' };

/** Who wrote a message. Of a chat with people only the user is named: the others are in its title. */
function speakerOf(t: Translate, { kind, role, thread }: MessageHit): string {
  // Tested before the room rule, so a tool step is named as such in a room too, whatever its role.
  if (kind === 'tool') return t('search.toolStep');
  // The empty string makes the row leave out the speaker's span altogether.
  if (role !== 'user' && isRoom(thread)) return '';
  const label = own(roleLabels, role);
  return label ? t(label) : clip(role, 20);
}

/** A message or a tool step. Under its thread's heading (`grouped`) it does not name the thread again. */
export function MessageHitRow({ hit, context, grouped }: HitProps<MessageHit> & { grouped?: boolean }) {
  const t = useTranslate();
  const { session, message, at, thread, snippet } = hit;
  const speaker = speakerOf(t, hit);
  // Mind the names: the parameter `at` carries the message, while the hit's own `at`, its time,
  // goes into `t`. The marked words go along in `hl`, joined by spaces: the terms `red` and `fox`
  // become `red fox`.
  const to = withQuery(threadPath(session), { at: message, t: at, hl: context.terms.join(' ') });
  return (
    <li>
      <Link className="hit" to={to} state={{ title: thread.title }} onClick={context.onOpen}>
        <span className="hit-head">
          {speaker && <span className="hit-speaker">{speaker}</span>}
          {!grouped && (
            <>
              <span className="hit-thread">{thread.title}</span>
              <HitPlace project={thread.project} server={hit.server} />
            </>
          )}
          <span className="hit-end">{hitTime(at, context.now)}</span>
        </span>
        <span className={classNames('hit-text', hit.kind === 'tool' && 'tool')}>
          <HighlightedText text={snippet.text} match={snippet.match} />
        </span>
      </Link>
    </li>
  );
}

/** A thread's heading above its hits. */
export function HitGroupHead({ hit: { session, thread }, context, count }: HitProps<MessageHit> & { count: number }) {
  // Any hit of the group will do, as just its session and thread are read. The link leads to the
  // thread as a whole, without a message or words to mark, and the count comes from the caller.
  const t = useTranslate();
  return (
    <Link className="hit hit-head" to={threadPath(session)} state={{ title: thread.title }} onClick={context.onOpen}>
      <span className="hit-title">{thread.title || session.slice(0, 8)}</span>
      <HitPlace project={thread.project} />
      <span className="hit-end">{t('search.hitCount', { count })}</span>
    </Link>
  );
}

/**
 * Shows the path when there is no title, and the document's kind where other rows have a time. The
 * link names the server by the key made from its base address, as a path alone does not say which
 * server holds the document.
 */
export function DocHitRow({ hit, context }: HitProps<DocHit>) {
  const { path, title, project, kind, snippet, server } = hit;
  return (
    <li>
      <Link
        className="hit"
        to={withQuery('/doc', { path, server: server && serverKeyAt(server.base) })}
        onClick={context.onOpen}
      >
        <span className="hit-head">
          <span className="hit-title">{showDirectionMarks(title || path)}</span>
          <HitPlace project={project} server={server} />
          <span className="hit-end">{kind}</span>
        </span>
        <span className="hit-text quiet">
          <HighlightedText text={snippet} match={matchRanges(snippet, context.terms)} />
        </span>
      </Link>
    </li>
  );
}

/**
 * A memory item has no page to open, so this row is no link and uses nothing of the context but
 * the terms.
 */
export const MemoryHitRow = ({ hit: { text, server }, context }: HitProps<MemoryHits['items'][number]>) => (
  <li className="hit">
    <span>
      <HitServer server={server} /> <HighlightedText text={text} match={matchRanges(text, context.terms)} />
    </span>
  </li>
);
