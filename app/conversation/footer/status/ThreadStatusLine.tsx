import { useLiveField, useThreadPage } from '~/conversation/thread/page/pageContext';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { StatusLine } from './StatusLine';

/** The status line of the page's thread. `showGit` is off while the header shows the repository itself. */
export function ThreadStatusLine({ showGit }: { showGit: boolean }) {
  const { session, row, sealed, openSheet } = useThreadPage();
  const needsYou = useLiveField('approval') !== null;
  const git = useLiveField('git');
  if (sealed || isRoom(row)) return null;
  return (
    <StatusLine
      session={session}
      needsYou={needsYou}
      git={showGit ? git : null}
      onGit={() => openSheet({ name: 'repo' })}
      onUsage={() => openSheet({ name: 'usage' })}
      onRestart={() => openSheet({ name: 'restart' })}
    />
  );
}
