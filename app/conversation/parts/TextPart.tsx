/*
 * Draws one text part of a message in one of three ways: following the voice while it is read
 * aloud, with missed sentences marked after a stopped reading, or plain. All three receive the
 * same render function, so a sentence cut out of the text is drawn by the same rules as the whole.
 * Those rules treat a person's text apart and turn bracketed references into links where a
 * conversation is known for them.
 */
import { type ReactNode, useContext } from 'react';
import { Link } from 'react-router';
import { useMessage, useRowItem } from '~/conversation/rows/Messages';
import { renderMessageText, renderWrittenText } from '~/conversation/text/renderMessageText';
import type { TextContent } from '~/conversation/timeline/convertMessage';
import { refsInText } from '~/core/api/conversations/refs';
import { threadPath } from '~/core/net/links/threadLinks';
import { KeepSelection } from './KeepSelection';
import { NotesInSightContext } from './notesInSight';
import { LiveText, ResumableText } from './SpokenText';

/**
 * The capture group matters: it makes split keep each reference as a piece of its own instead of
 * dropping it.
 */
const reference = /(@\[[^[\]\r\n]{1,200}\])/;

/** Renders a message's text with a chip for each conversation that it refers to. What names none stays as written. */
function renderRefChips(text: string, refs: TextContent['refs']): ReactNode {
  // Where both name the same title, the entry in refs wins, as it is spread last. A Map also keeps
  // a title such as "constructor" from finding an inherited member.
  const sessions = new Map(Object.entries({ ...refsInText(text), ...refs }));
  // Cutting would tear code such as "@[1, 2]" apart.
  if (!sessions.size) return renderMessageText(text);
  // Pieces at odd places are the references: "See @[Plan] now" gives "See ", "@[Plan]" and " now",
  // and slice(2, -1) turns the middle one into "Plan".
  return text.split(reference).map((piece, at) => {
    const key = String(at);
    const title = piece.slice(2, -1).trim();
    const session = at % 2 ? sessions.get(title) : undefined;
    if (!session) return <span key={key}>{renderMessageText(piece)}</span>;
    return (
      <Link key={key} className="ref-chip" to={threadPath(session)} state={{ title }}>
        @{title}
      </Link>
    );
  });
}

function renderText({ text, byPerson, refs }: TextContent): ReactNode {
  if (byPerson) return renderWrittenText(text);
  return text.includes('@[') ? renderRefChips(text, refs) : renderMessageText(text);
}

/** The words of a message. The part of a reply that is read aloud shows how far the voice has come. */
export function TextPart(part: TextContent) {
  const { text, isNote } = part;
  const { id, liveText } = useMessage();
  const { live, session, message } = useRowItem();
  // A message can have several text parts, so comparing the text picks the one that the voice
  // belongs to.
  const spoken = text === liveText ? message?.spoken : undefined;
  const { id: rid, resume, timeline } = spoken ?? {};
  const watch = useContext(NotesInSightContext);
  const clock = text === liveText ? live : undefined;
  // Only the text is replaced, so byPerson and refs still hold for each sentence.
  const render = (words: string) => renderText({ ...part, text: words });
  return (
    <KeepSelection id={id} drawing={clock ? 'live' : resume ? 'resumable' : 'plain'}>
      {clock ? (
        <LiveText text={text} render={render} clock={clock} session={session} />
      ) : rid !== undefined && resume ? (
        <ResumableText text={text} render={render} id={rid} from={resume.sentence} known={timeline?.sentences} />
      ) : (
        <div className="line-text" data-rid={rid} ref={isNote ? watch : undefined}>
          {render(text)}
        </div>
      )}
    </KeepSelection>
  );
}
