/*
 * Shows the sheet of open threads and tells it which session the page is on, as `here`.
 */
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import type { ThreadSheetProps } from '~/conversation/thread/page/ThreadSheets';
import { OpenThreadsSheet } from '~/sessions/overview/OpenThreadsSheet';

export default function OpenThreadsHost({ onClose }: ThreadSheetProps<'openThreads'>) {
  return <OpenThreadsSheet here={useThreadPage().session} onClose={onClose} />;
}
