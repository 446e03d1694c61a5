import { type CSSProperties, useEffect, useRef } from 'react';
import type { FileText } from '~/core/api/files/files';
import { useTranslate } from '~/i18n/runtime';
import './textFile.css';

interface TextBlobViewProps {
  blob: Pick<FileText, 'text' | 'binary' | 'truncated'>;
  /** The line to mark and to bring into view, from 1. */
  line?: number;
}

/** A text file with its line numbers. */
export function TextBlobView({ blob, line }: TextBlobViewProps) {
  const t = useTranslate();
  const marked = useRef<HTMLLIElement>(null);
  const { text, binary, truncated } = blob;

  // biome-ignore lint/correctness/useExhaustiveDependencies: another text has the line elsewhere
  useEffect(() => marked.current?.scrollIntoView({ block: 'center' }), [line, text]);

  if (binary) return <p className="hint">{t('thread.gitFileBinary')}</p>;
  if (!text) return <p className="hint">{t('thread.gitFileEmpty')}</p>;
  const lines = text.replace(/\n$/, '').split('\n');
  const digits = { '--digits': `${String(lines.length).length}ch` } as CSSProperties;
  return (
    <>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also by keys */}
      <ol className="text-blob" data-testid="git-text" style={digits} tabIndex={0}>
        {lines.map((words, at) => {
          const isMarked = at + 1 === line;
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its number
            <li key={at} ref={isMarked ? marked : undefined} className={isMarked ? 'marked' : undefined}>
              {words || ' '}
            </li>
          );
        })}
      </ol>
      {truncated && <p className="hint">{t('thread.gitFileTruncated')}</p>}
    </>
  );
}
