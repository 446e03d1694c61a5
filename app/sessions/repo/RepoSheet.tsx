/*
 * Draws one view of a session's repository at a time inside a sheet. The browser object from
 * `useRepoBrowser` holds the stack of views and the loaded answers, and its current view picks the
 * component to render. Each view gets that same object, so it moves on by calling `show` rather
 * than through props of this sheet. Requests to the agent and issue changes leave through
 * callbacks that close the sheet first.
 */
import { type UIEvent, useLayoutEffect, useRef } from 'react';
import type { Issue } from '~/core/model/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import { Sheet } from '~/shell/overlay/Sheet';
import { CommitView } from './CommitView';
import { BlobView, FileView } from './FileView';
import { MainView } from './MainView';
import { useRepoBrowser } from './useRepoBrowser';
import { WhoView } from './WhoView';
import './repo.css';

interface RepoSheetProps {
  session: string;
  issue: Issue | null;
  /** Puts words into the reply box. */
  onAsk: (text: string) => void;
  onIssue?: (state: 'open' | 'done') => void;
  onClose: () => void;
}

/** A session's repository: its changes, history and files. It only reads; what it shows can become a question. */
export function RepoSheet({ session, issue, onAsk, onIssue, onClose }: RepoSheetProps) {
  const t = useTranslate();
  const browser = useRepoBrowser(session);
  const { view, hasMoved } = browser;
  const content = useRef<HTMLDivElement>(null);
  // Kept in a ref because it has to outlive the main view's element, and because scrolling should
  // not cause a render.
  const mainScrollTop = useRef(0);
  // The content element is keyed by view name, so a different kind of view starts in a new element
  // at scroll position 0. A layout effect puts the position back before the browser paints, so no
  // jump shows. `hasMoved` is false until the first `show`, which leaves the focus alone when the
  // sheet opens.
  useLayoutEffect(() => {
    if (!hasMoved || !content.current) return;
    // The key that was pressed is gone with its view, so the new view takes the focus.
    content.current.focus();
    if (view.name === 'main') content.current.scrollTop = mainScrollTop.current;
  }, [view, hasMoved]);

  const keepScrollTop = ({ currentTarget }: UIEvent) => {
    if (view.name === 'main') mainScrollTop.current = currentTarget.scrollTop;
  };
  const ask = (text: string) => {
    onClose();
    onAsk(text);
  };
  // Handed to the main view only when `onIssue` was given, so that view can tell whether the
  // issue's state can be set.
  const setIssue = (state: 'open' | 'done') => {
    onClose();
    onIssue?.(state);
  };
  const common = { browser, ask, onClose };
  return (
    <Sheet label={t('thread.gitSheet')} className="repo-sheet" headless onBack={browser.back} onClose={onClose}>
      <div key={view.name} ref={content} className="repo-view" tabIndex={-1} onScroll={keepScrollTop}>
        {view.name === 'main' && <MainView {...common} issue={issue} onIssue={onIssue && setIssue} />}
        {view.name === 'file' && <FileView {...common} file={view.file} commit={view.commit} />}
        {view.name === 'blob' && <BlobView {...common} entry={view.entry} />}
        {view.name === 'commit' && <CommitView {...common} />}
        {view.name === 'who' && <WhoView {...common} focus={view.focus} />}
      </div>
    </Sheet>
  );
}
