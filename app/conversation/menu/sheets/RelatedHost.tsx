/*
 * Shows the sheet of related threads, with the page's own session as the starting point.
 */
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import type { ThreadSheetProps } from '~/conversation/thread/page/ThreadSheets';
import { RelatedThreadsSheet } from '~/sessions/overview/RelatedThreadsSheet';

export default function RelatedHost({ onClose }: ThreadSheetProps<'related'>) {
  return <RelatedThreadsSheet session={useThreadPage().session} onClose={onClose} />;
}
