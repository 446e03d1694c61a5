import { useContext } from 'react';
import { Link } from 'react-router';
import { useRowItem } from '~/conversation/timeline/useRowItem';
import { SessionIdContext } from '~/files/chips/sessionContext';
import { addressPart } from '~/lib/text';
import { ContactAvatar } from '~/shell/controls/avatar/ContactAvatar';

/** Who wrote a message of a chat with people: shown once for a run of messages. */
export function SenderPicture() {
  const { message, runOn } = useRowItem();
  const sender = message?.sender;
  const session = useContext(SessionIdContext);
  if (!sender) return null;
  if (runOn) return <span className="sender-pic-gap" aria-hidden="true" />;
  const { contact } = sender;
  const id = contact?.id ?? sender.id;
  const name = contact?.name || sender.name;
  // Only a known contact has a photo of its own; anyone may have the picture of the chat network.
  const picture = (
    <ContactAvatar id={id} name={name} photo={contact ? undefined : null} picture={sender.avatar} session={session} />
  );
  if (!contact) return picture;
  return (
    <Link
      className="sender-pic"
      data-testid="sender-pic"
      aria-label={name}
      to={`/people/${addressPart(id)}`}
      state={{ name }}
    >
      {picture}
    </Link>
  );
}
