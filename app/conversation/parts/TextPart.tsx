import { useMessage } from '~/conversation/kit/Messages';
import { renderMessageText } from '~/conversation/text/renderMessageText';
import { useRowItem } from '~/conversation/timeline/useRowItem';
import { renderRefChips } from './refChips';
import { LiveText, ResumableText } from './SpokenText';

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
