import { renderMessageText } from '~/conversation/text/renderMessageText';
import { renderRefChips } from './refChips';
import { LiveText, ResumableText } from './SpokenText';
import { useMessageCustom } from './useMessageCustom';

/** The words of a message. The part of a reply that is read aloud shows how far the voice has come. */
export function TextPart({ text }: { text: string }) {
  const { live, liveText, session = '', id, resume, sentences } = useMessageCustom();
  const isSpoken = text === liveText;
  if (isSpoken && live) return <LiveText text={text} clock={live} session={session} />;
  if (isSpoken && id !== undefined) {
    if (resume) return <ResumableText text={text} id={id} from={resume.sentence} known={sentences} />;
    return (
      <div className="line-text" data-rid={id}>
        {renderMessageText(text)}
      </div>
    );
  }
  return <div className="line-text">{text.includes('@[') ? renderRefChips(text) : renderMessageText(text)}</div>;
}
