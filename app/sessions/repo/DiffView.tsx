/*
 * Turns the unified diff of one file into a table for each hunk. A binary file or a diff without
 * hunks ends early with a hint in place of tables. If the caller gives onAskHunk, each hunk head
 * also gets a key that hands the parsed hunk back.
 */
import type { FileDiff } from '~/core/api/conversations/repository';
import { type Hunk, parseUnifiedDiff } from '~/core/git/parseUnifiedDiff';
import { useTranslate } from '~/i18n/runtime';
import { showDirectionMarks } from '~/lib/text';
import { Key } from '~/shell/ui/Key';
import './diff.css';

/**
 * Context and note rows have a blank sign, so the sign column keeps its place in each row.
 */
const signs = { add: '+', del: '−', ctx: ' ', note: ' ' };

/**
 * The sign is hidden from screen readers. A row whose text is empty gets a space, so its code cell
 * is never without content.
 */
const HunkTable = ({ rows }: Pick<Hunk, 'rows'>) => (
  <table>
    <tbody>
      {rows.map(({ kind, text, oldLine, newLine }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a hunk never move
        <tr key={index} className={kind}>
          <td className="line">{oldLine}</td>
          <td className="line">{newLine}</td>
          <td className="sign">
            <span aria-hidden>{signs[kind]}</span>
          </td>
          <td className="code">{showDirectionMarks(text) || ' '}</td>
        </tr>
      ))}
    </tbody>
  </table>
);

/** One file's diff, hunk by hunk. */
export function DiffView({ diff, onAskHunk }: { diff: FileDiff; onAskHunk?: (hunk: Hunk) => void }) {
  const t = useTranslate();
  // This comes before parsing, so a binary file gets its own message and not the one for a diff
  // without lines.
  if (diff.binary) return <p className="hint">{t('thread.gitBinary')}</p>;
  const hunks = parseUnifiedDiff(diff.diff);
  if (hunks.length === 0) return <p className="hint">{t('thread.gitNoLines')}</p>;
  // The truncation hint stands after the last hunk, where the shown part of the diff stops.
  return (
    <div className="git-diff" data-testid="git-diff">
      {hunks.map((hunk) => (
        <section key={hunk.head}>
          <div className="hunk-head">
            <code>{showDirectionMarks(hunk.context || hunk.head.trimEnd())}</code>
            {onAskHunk && (
              <Key look="quiet" data-testid="git-ask-hunk" onClick={() => onAskHunk(hunk)}>
                {t('thread.gitAskPart')}
              </Key>
            )}
          </div>
          <HunkTable rows={hunk.rows} />
        </section>
      ))}
      {diff.truncated && <p className="hint">{t('thread.gitTruncated')}</p>}
    </div>
  );
}
