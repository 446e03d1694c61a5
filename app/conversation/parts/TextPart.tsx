import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { useMessage, useRowItem } from '~/conversation/rows/Messages';
import { renderMessageText } from '~/conversation/text/renderMessageText';
import { threadPath } from '~/core/links/threadLinks';
import { refsInText } from '~/core/sessions/drafts/refs';
import { LiveText, ResumableText } from './SpokenText';

/** What a server adds to a message for each conversation that it names. */
const trailer = /(?<!\s)\s*@\[([^[\]\r\n]*)\] is conversation ([\w-]+) \([^)\r\n]{0,1000}\)/g;
const reference = /@\[([^[\]\r\n]{1,200})\]/;

function RefChip({ title, session }: { title: string; session?: string }) {
  if (!session) return <span className="ref-chip">@{title}</span>;
  return (
    <Link className="ref-chip" to={threadPath(session)} state={{ title }}>
      @{title}
    </Link>
  );
}

/** Renders a message's text with a chip for each conversation that it refers to. */
function renderRefChips(text: string): ReactNode {
  const sessions = new Map(Object.entries(refsInText(text) ?? {}));
  const words = text.replace(trailer, (_, title: string, session: string) => {
    sessions.set(title.trim(), session);
    return '';
  });
  return words.split(reference).map((piece, at) => {
    const key = String(at);
    if (at % 2 === 0) return <span key={key}>{renderMessageText(piece)}</span>;
    return <RefChip key={key} title={piece.trim()} session={sessions.get(piece.trim())} />;
  });
}

/** The words of a message. The part of a reply that is read aloud shows how far the voice has come. */
export function TextPart({ text }: { text: string }) {
  const { liveText } = useMessage();
  const { live, session, message } = useRowItem();
  const { id, resume, timeline } = message?.spoken ?? {};
  const isSpoken = text === liveText;
  if (isSpoken && live) return <LiveText text={text} clock={live} session={session} />;
  if (isSpoken && id !== undefined) {
    if (resume) return <ResumableText text={text} id={id} from={resume.sentence} known={timeline?.sentences} />;
    return (
      <div className="line-text" data-rid={id}>
        {renderMessageText(text)}
      </div>
    );
  }
  return <div className="line-text">{text.includes('@[') ? renderRefChips(text) : renderMessageText(text)}</div>;
}
