import { type CSSProperties, useEffect, useRef } from 'react';
import type { FileText } from '~/core/api/files/files';
import { useTranslate } from '~/i18n/runtime';
import { showDirectionMarks } from '~/lib/text';
import './textFile.css';

interface TextBlobViewProps {
  blob: Pick<FileText, 'text' | 'binary' | 'truncated'>;
  /** The line to highlight and scroll to, counted from 1. */
  line?: number;
}

/** A text file with its line numbers. */
export function TextBlobView({ blob, line }: TextBlobViewProps) {
  const t = useTranslate();
  const marked = useRef<HTMLLIElement>(null);
  const { text, binary, truncated } = blob;

  // biome-ignore lint/correctness/useExhaustiveDependencies: scroll again when the line or the text changes
  useEffect(() => void marked.current?.scrollIntoView({ block: 'center' }), [line, text]);

  if (binary) return <p className="hint">{t('thread.gitFileBinary')}</p>;
  if (!text) return <p className="hint">{t('thread.gitFileEmpty')}</p>;
  const lines = text.replace(/\r?\n$/, '').split(/\r?\n/);
  const digits = { '--digits': `${String(lines.length).length}ch` } as CSSProperties;
  return (
    <>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it must be scrollable by keyboard */}
      <ol className="text-blob" data-testid="git-text" style={digits} tabIndex={0}>
        {lines.map((content, index) => {
          const isMarked = index + 1 === line;
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: the index is the line number
            <li key={index} ref={isMarked ? marked : undefined} className={isMarked ? 'marked' : undefined}>
              {showDirectionMarks(content) || ' '}
            </li>
          );
        })}
      </ol>
      {truncated && <p className="hint">{t('thread.gitFileTruncated')}</p>}
    </>
  );
}
