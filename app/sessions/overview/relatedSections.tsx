/*
 * Renders the sections that show what is connected to a thread: threads that share its notes,
 * private threads, and the notes that came out of it. Each section returns nothing when it has no
 * rows, so no heading stands over an empty list. The rows don't navigate by themselves. Threads
 * and notes turn into a path for the open callback, while a private thread is handed whole to
 * onPick, which leaves the next step to the caller.
 */
import { FileText, Lock } from 'lucide-react';
import type { RelatedThreads } from '~/core/api/conversations/relatedThreads';
import { threadPath } from '~/core/links/threadPath';
import { noteHref } from '~/core/org/orgLinks';
import { useProjectLabel } from '~/core/sessions/projects';
import { formatDate, useTranslate } from '~/i18n/runtime';
import { OrgStateBadge } from '~/shell/controls/OrgStateBadge';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';

/**
 * The title is optional because only thread rows pass one; note rows give just the path.
 */
type Open = (path: string, title?: string) => void;
type PrivateThread = RelatedThreads['private'][number];

export function ThreadsWithSharedNotes({ threads, open }: { threads: RelatedThreads['related']; open: Open }) {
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
  // A known project wins over the folder. Otherwise the last part of cwd that isn't empty is used,
  // so a slash at the end does no harm: '/home/work/app/' gives 'app', and '/' gives nothing.
  const place = project ? projectLabel(project) : cwd.split('/').findLast(Boolean);
  // The time is in seconds. A missing place or time is filtered out before joining, so no
  // separator is left dangling.
  return [place, at && formatDate(at * 1_000, { dateStyle: 'medium' })].filter(Boolean).join(' · ');
}

/**
 * All rows carry the same label, which keeps the real title out of the list; the hint and the
 * sealed badge are what differ.
 */
export function PrivateThreads({
  threads,
  onPick,
}: {
  threads: PrivateThread[];
  onPick: (one: PrivateThread) => void;
}) {
  // Both hooks run before the early return, since their order must stay the same when the list
  // goes from empty to filled.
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
  /** The server that has the notes; null for the usual one. */
  server: string | null;
  open: Open;
}

/**
 * Links and zettels share one list. A link's key joins path and at, so two links into one path at
 * different places remain separate rows; a zettel is opened with 0 as its place.
 */
export function RelatedNotes({ links, zettels, server, open }: RelatedNotesProps) {
  const t = useTranslate();
  // The section disappears only when both lists are empty; one link without zettels is enough to
  // keep it.
  if (links.length + zettels.length === 0) return null;
  return (
    <Section title={t('thread.related.cameOut')}>
      <List testId="related-notes">
        {links.map(({ path, at, title, state }) => (
          <ListRow
            key={`${path}:${at}`}
            icon={state && <OrgStateBadge state={state} />}
            label={title}
            onClick={() => open(noteHref(path, at, server))}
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
