import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { useMessage, useRowItem } from '~/conversation/rows/Messages';
import { renderMessageText } from '~/conversation/text/renderMessageText';
import { threadPath } from '~/core/links/threadLinks';
import { refsInText } from '~/core/sessions/drafts/refs';
import { KeepSelection } from './KeepSelection';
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
  const { id, liveText } = useMessage();
  const { live, session, message } = useRowItem();
  const spoken = text === liveText ? message?.spoken : undefined;
  const { id: rid, resume, timeline } = spoken ?? {};
  const clock = text === liveText ? live : undefined;
  return (
    <KeepSelection id={id} drawing={clock ? 'live' : resume ? 'resumable' : 'plain'}>
      {clock ? (
        <LiveText text={text} clock={clock} session={session} />
      ) : rid !== undefined && resume ? (
        <ResumableText text={text} id={rid} from={resume.sentence} known={timeline?.sentences} />
      ) : (
        <div className="line-text" data-rid={rid}>
          {rid === undefined && text.includes('@[') ? renderRefChips(text) : renderMessageText(text)}
        </div>
      )}
    </KeepSelection>
  );
}
