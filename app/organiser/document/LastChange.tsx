import { Undo2 } from 'lucide-react';
import { Link } from 'react-router';
import { threadPath } from '~/core/net/links/threadLinks';
import { useTranslate } from '~/i18n/runtime';
import { clip } from '~/lib/text';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import type { DocEdits } from './useDocEdits';
import './lastChange.css';

const longestSubject = 50;

interface LastChangeProps {
  edits: DocEdits;
  /** The document's title. */
  title: string;
  /** Whether there is room for the key that undoes the last change. */
  canUndo: boolean;
}

/** How the last change of the document went, or else the key that undoes it. */
function lineOf({ edits, title, canUndo }: LastChangeProps, t: ReturnType<typeof useTranslate>) {
  const { running, outcome, awaited, lastEdit } = edits;
  if (running && running !== 'undo') return <Note key="working">{t('doc.working')}</Note>;
  if (outcome.error || outcome.note) return <ActionNote key="outcome" of={outcome} />;
  // The ask bar says what became of a rewrite.
  if (awaited?.isRewrite) return null;
  if (awaited) {
    return (
      <Note key="sent">
        {t('doc.sent')}{' '}
        <Link className="link" to={threadPath(awaited.session)} state={{ title }}>
          {t('doc.openChat')}
        </Link>
      </Note>
    );
  }
  if (!lastEdit || !canUndo) return null;
  const { sha, subject } = lastEdit;
  return (
    <Key
      key={sha}
      look="quiet"
      className="undo-change"
      data-testid="undo-change"
      title={t('doc.undoTitle')}
      busy={running === 'undo'}
      onClick={() => edits.undo(lastEdit)}
    >
      <Undo2 size="1.1em" aria-hidden />
      <span>{subject ? t('doc.undo', { subject: clip(subject, longestSubject) }) : t('doc.undoTitle')}</span>
    </Key>
  );
}

export function LastChange(props: LastChangeProps) {
  const t = useTranslate();
  return <SortedKeys>{lineOf(props, t)}</SortedKeys>;
}
