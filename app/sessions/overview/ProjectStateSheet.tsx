/*
 * Lists the unarchived threads of one project that share a given state, leaving out the thread it
 * was opened from. It starts from the sessions already known and switches to the refreshed ones
 * when they arrive. The states come from the caller and are not loaded here.
 */
import { useState } from 'react';
import type { SessionRow } from '~/core/model/sessionRow';
import { threadPath } from '~/core/net/links/threadLinks';
import { projectLabel } from '~/core/sessions/projects';
import type { StateMap } from '~/core/sessions/reads/states';
import { knownSessions } from '~/core/sessions/rows/knownSessions';
import { refreshSessions } from '~/core/sessions/sessions';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { own } from '~/lib/data/records';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { OverviewSheet, useOpenFromSheet } from './OverviewSheet';

/**
 * Waiting has no entry, because a state not found here gets that heading.
 */
const headings = { working: 'thread.statusWorking', approval: 'thread.statusApproval' } as const;

interface ProjectStateSheetProps {
  session: string;
  project: string;
  /** "waiting", "working" or "approval". */
  state: string;
  states: StateMap;
  onClose: () => void;
}

function ThreadRow({ row, open }: { row: SessionRow; open: (path: string, title: string) => void }) {
  const t = useTranslate();
  // A sealed thread shows a general title, and the same text is passed to the page it opens.
  const title = row.sealed ? t('threads.sealedTitle') : row.title || row.session.slice(0, 8);
  return <ListRow label={title} onClick={() => open(threadPath(row.session), title)} />;
}

/** The other threads of a project that are in the same state as this one. */
export function ProjectStateSheet({ session, project, state, states, onClose }: ProjectStateSheetProps) {
  const t = useTranslate();
  const open = useOpenFromSheet(onClose);
  // The function is handed over uncalled, so React takes the snapshot once, on the first render.
  const [known] = useState(knownSessions);
  // If the refresh brings no data, the snapshot stays on screen.
  const rows = useLoad('sessions', () => refreshSessions()).data ?? known;
  // A thread missing from the state map matches no state and is left out.
  const others = rows.filter(
    (row) => row.session !== session && own(states, row.session) === state && row.project === project && !row.archived,
  );
  const heading = t(own(headings, state) ?? 'thread.statusWaiting', { project: projectLabel(project, undefined, t) });
  return (
    <OverviewSheet title={heading} onClose={onClose}>
      {others.length === 0 ? (
        <p>{t('thread.statusNone')}</p>
      ) : (
        <List>
          {others.map((row) => (
            <ThreadRow key={row.session} row={row} open={open} />
          ))}
        </List>
      )}
    </OverviewSheet>
  );
}
