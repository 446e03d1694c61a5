/*
 * Connects the repository sheet to the page's thread: the row's issue passes through the overrides
 * before it is shown, and text asked in the sheet is inserted into the page's composer. A sealed
 * thread shows no issue and hands the sheet no handler for one.
 */
import { usePageActionHost } from '~/conversation/menu/usePageActionHost';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import type { ThreadSheetProps } from '~/conversation/thread/page/ThreadSheets';
import { useOverrides } from '~/core/sessions/overrides';
import { threadCommands } from '~/sessions/actions/threadCommands';
import { RepoSheet } from '~/sessions/repo/RepoSheet';

/** The repository of the page's thread. What the user asks there goes into the composer. */
export default function RepoHost({ onClose }: ThreadSheetProps<'repo'>) {
  const { session, row, sealed, composer } = useThreadPage();
  const { target, host } = usePageActionHost();
  const { issueOf } = useOverrides();
  return (
    <RepoSheet
      session={session}
      issue={sealed ? null : (issueOf(session, row?.issue) ?? null)}
      onAsk={(text) => composer.handle.insert(text, true)}
      onIssue={sealed ? undefined : threadCommands(target, host).issue}
      onClose={onClose}
    />
  );
}
