/*
 * Draws a recent thread as a line of facts with its recap below. `RecapText` measures whether the
 * folded text is cut off, and makes it a button only then. It measures again when the width or the
 * text changes.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { overflows } from '~/conversation/thread/header/useFittedTitle';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import { observeWidth } from '~/lib/dom/layout';
import { PlayingMark } from '~/speech/store/PlayingMark';
import { Age, ProjectName, ServerChip, ThreadLink } from './rowParts';

/** Unfolds on a press if it doesn't fit its two lines. */
function RecapText({ text }: { text: string }) {
  const area = useRef<HTMLDivElement>(null);
  // Decides between plain text and a button. It keeps its last value while the text is unfolded,
  // so the button stays there to fold it again.
  const [isCut, setIsCut] = useState(false);
  const [expanded, setExpanded] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text fits or not
  useLayoutEffect(() => {
    const box = area.current;
    // The selector finds the words only while their parent isn't an expanded button. Unfolded text
    // always fits; measuring it would clear `isCut` and take away the button that folds it.
    const measure = () => {
      const folded = box?.querySelector(':not([aria-expanded="true"]) > .dash-text');
      if (folded) setIsCut(overflows(folded));
    };
    // What `observeWidth` returns is the effect's cleanup, so the observer of the old text is gone
    // before the next one starts.
    return box ? observeWidth(box, measure) : undefined;
  }, [text]);
  const words = <span className="dash-text">{text}</span>;
  return (
    <div ref={area} className="recap-text">
      {isCut ? (
        <button type="button" aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
          {words}
        </button>
      ) : (
        words
      )}
    </div>
  );
}

/** A recent thread and where it stands. Its title opens it; its recap unfolds. */
export function RecapRow({ row, now }: { row: SessionRow; now: number }) {
  // A sealed thread shows a fixed text for its title and no recap at all. For others the link's
  // child is falsy, and `ThreadLink` falls back to the title. `live` outranks `rested`, so at most
  // one of the two badges appears.
  const t = useTranslate();
  return (
    <li className="dash-recap">
      <div className="dash-line">
        <ThreadLink thread={row}>{row.sealed && t('threads.sealedTitle')}</ThreadLink>
        <ProjectName project={row.project} />
        <ServerChip server={row.server} />
        <PlayingMark session={row.session} />
        <span className="dash-end">
          {row.live && <span className="badge waiting">{t('home.live')}</span>}
          {!row.live && row.rested && <span className="badge">{t('home.resting')}</span>}
          <Age at={row.at} now={now} />
        </span>
      </div>
      {!row.sealed && <RecapText text={row.recap?.text || t('home.noRecap')} />}
    </li>
  );
}
