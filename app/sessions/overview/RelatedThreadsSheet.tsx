/*
 * Shows the threads, headings and notes connected to a thread, and private threads once the user
 * asks for them. One load feeds all sections, and its key includes the private switch, so flipping
 * that asks the server again. Picking a sealed thread first brings up a question; only after it is
 * unsealed does the sheet close and the thread open. The sections hide themselves when they have
 * nothing to list.
 */
import { FileText, Lock, LockOpen } from 'lucide-react';
import { useState } from 'react';
import { fetchRelatedThreads, type RelatedThreads } from '~/core/api/conversations/relatedThreads';
import { headingHref, noteHref, threadPath } from '~/core/net/links/threadLinks';
import { serverOf } from '~/core/net/routing/threadServers';
import { sealSession } from '~/core/sessions/changes/actions';
import { useProjectLabel } from '~/core/sessions/projects';
import { hasSeveralServers } from '~/core/sessions/reads/across';
import { formatDate, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { OrgStateBadge } from '~/shell/controls/OrgStateBadge';
import { useFollow } from '~/shell/notices/useFollow';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { OverviewSheet, useOpenFromSheet } from './OverviewSheet';

/**
 * Closes the sheet and goes to the path. Private and unsealed threads are opened without a title.
 */
type Open = (path: string, title?: string) => void;
type PrivateThread = RelatedThreads['private'][number];

function ThreadsWithSharedNotes({ threads, open }: { threads: RelatedThreads['related']; open: Open }) {
  const t = useTranslate();
  if (threads.length === 0) return null;
  return (
    <Section title={t('thread.related.threads')}>
      <List testId="related-threads">
        {threads.map(({ session, title, why }) => (
          <ListRow
            key={session}
            label={title}
            hint={why.map(({ note }) => note).join(' · ')}
            onClick={() => open(threadPath(session), title)}
          />
        ))}
      </List>
    </Section>
  );
}

/** A private thread's title is never shown: its place and date have to tell it apart. */
function placeAndDate({ project, cwd, at }: PrivateThread, projectLabel: (key: string) => string): string {
  // Without a project, the last folder stands in: "/home/ada/docs/" gives "docs", as the empty
  // part after the final slash is skipped.
  const place = project ? projectLabel(project) : cwd.split('/').findLast(Boolean);
  // The time is in seconds and the formatter takes milliseconds. A time of 0 is left out like a
  // missing place, so no lone separator appears.
  return [place, at && formatDate(at * 1_000, { dateStyle: 'medium' })].filter(Boolean).join(' · ');
}

/**
 * Only reports the pick. The sheet decides whether to open the thread or ask first, depending on
 * whether it is sealed.
 */
function PrivateThreads({ threads, onPick }: { threads: PrivateThread[]; onPick: (one: PrivateThread) => void }) {
  const t = useTranslate();
  const projectLabel = useProjectLabel();
  if (threads.length === 0) return null;
  return (
    <Section title={t('thread.related.private')}>
      <List testId="related-private">
        {threads.map((thread) => (
          <ListRow
            key={thread.session}
            data-sealed={thread.sealed || undefined}
            icon={<Lock aria-hidden />}
            label={t('thread.related.privateRow')}
            hint={placeAndDate(thread, projectLabel)}
            end={thread.sealed && <span className="badge">{t('thread.sealedBadge')}</span>}
            onClick={() => onPick(thread)}
          />
        ))}
      </List>
    </Section>
  );
}

interface RelatedNotesProps extends Pick<RelatedThreads, 'links' | 'zettels'> {
  /** The server that has the notes, if there are several. */
  server: string | null;
  /**
   * Receives a link that already names the server, if one is given.
   */
  open: Open;
}

/**
 * Headings come before notes. A heading has a badge only if it has a state, and a note is marked
 * only while it is a draft.
 */
function RelatedNotes({ links, zettels, server, open }: RelatedNotesProps) {
  const t = useTranslate();
  if (links.length + zettels.length === 0) return null;
  return (
    <Section title={t('thread.related.cameOut')}>
      <List testId="related-notes">
        {links.map((heading) => (
          <ListRow
            key={`${heading.path}:${heading.at}`}
            icon={heading.state && <OrgStateBadge state={heading.state} />}
            label={heading.title}
            onClick={() => open(headingHref(heading, server))}
          />
        ))}
        {zettels.map(({ path, title, draft }) => (
          <ListRow
            key={path}
            icon={<FileText aria-hidden />}
            label={title}
            hint={draft && t('thread.related.draft')}
            onClick={() => open(noteHref(path, 0, server))}
          />
        ))}
      </List>
    </Section>
  );
}

/**
 * Stands in until the first answer, so the sections can read their lists without checking for
 * missing data.
 */
const nothing = { related: [], private: [], links: [], zettels: [] };

/** The threads and notes that are connected to a thread and, on request, the private threads close to it. */
export function RelatedThreadsSheet({ session, onClose }: { session: string; onClose: () => void }) {
  const t = useTranslate();
  const open = useOpenFromSheet(onClose);
  // Off at first, so private threads are asked for only after the user presses the key.
  const [withPrivate, setWithPrivate] = useState(false);
  /** The sealed thread that the user wants to open. */
  const [toUnseal, setToUnseal] = useState<string>();
  const unsealing = useAction();
  const follow = useFollow({ whileShown: true });
  // The previous answer stays on screen while the next one loads, so the other sections don't
  // vanish when the switch is flipped.
  const load = useLoad(
    [session, withPrivate],
    (signal) => fetchRelatedThreads(session, signal, { private: withPrivate }),
    { keepPrevious: true },
  );

  const { related, links, zettels, private: nearby } = load.data ?? nothing;
  // A kept answer may still hold private threads after the switch is turned off, so the switch
  // decides here and they disappear at once.
  const privateThreads = withPrivate ? nearby : [];
  // Private threads count only while they are shown, so the sheet can become empty again by
  // turning them off.
  const isEmpty = related.length + links.length + zettels.length + privateThreads.length === 0;

  // Removes the question first, then runs the job, whose progress and error show in the note near
  // the end of the sheet.
  const unseal = (sealed: string) => {
    setToUnseal(undefined);
    const job = async () => {
      // Taken before the request, so that afterwards it can tell whether the user still waits for
      // the result. If not, the thread stays unsealed but the page doesn't change.
      const followed = follow();
      const { ok, message } = await sealSession(sealed, false);
      // A refusal comes back as a result, not as an exception. Throwing turns it into the action's
      // error, whose message the note shows.
      if (!ok) throw new Error(message);
      if (followed.isAwaited()) open(threadPath(sealed));
    };
    // The session is part of the key, so unsealing "a" and unsealing "b" are separate actions.
    return unsealing.run(`unseal:${sealed}`, job, t('threads.sealedTitle'));
  };
  // Also drops an open question, since the row it was asked about may leave the list.
  const togglePrivate = () => {
    setToUnseal(undefined);
    setWithPrivate(!withPrivate);
  };
  // The icon shows the switch's state: an open lock while private threads are included.
  const LockIcon = withPrivate ? LockOpen : Lock;

  return (
    <OverviewSheet title={t('thread.related.title')} onClose={onClose}>
      <LoadState of={load} empty={isEmpty && t('thread.related.empty')} emptyTestId="related-empty" />
      <ThreadsWithSharedNotes threads={related} open={open} />
      <PrivateThreads
        threads={privateThreads}
        onPick={(thread) => (thread.sealed ? setToUnseal(thread.session) : open(threadPath(thread.session)))}
      />
      {withPrivate && !load.loading && !load.error && privateThreads.length === 0 && (
        <p className="hint" data-testid="related-private-none">
          {t('thread.related.privateNone')}
        </p>
      )}
      <RelatedNotes
        links={links}
        zettels={zettels}
        server={hasSeveralServers() ? serverOf(session) : null}
        open={open}
      />
      {toUnseal && (
        <Confirm
          question={t('thread.related.unsealAsk')}
          confirmLabel={t('thread.related.unsealGo')}
          testId="related-unseal-ask"
          confirmTestId="related-unseal-go"
          onConfirm={() => unseal(toUnseal)}
          onCancel={() => setToUnseal(undefined)}
        />
      )}
      {(unsealing.busy || unsealing.error) && (
        <Note failed={!unsealing.busy} testId="related-unseal-note">
          {unsealing.error?.message ?? t('threads.unsealing')}
        </Note>
      )}
      <KeyRow>
        <Key on={withPrivate} aria-pressed={withPrivate} data-testid="related-include-private" onClick={togglePrivate}>
          <LockIcon size="1em" aria-hidden />
          {t('thread.related.includePrivate')}
        </Key>
        <Key onClick={onClose}>{t('common.close')}</Key>
      </KeyRow>
    </OverviewSheet>
  );
}
