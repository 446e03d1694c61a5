import { Link } from 'react-router';
import { useMessageCustom } from '~/conversation/parts/useMessageCustom';
import { initials, shadeOf } from '~/core/people/initials';

/** Who wrote a message of a chat with people: shown once for a run of messages. */
export function SenderPicture() {
  const { sender, runOn } = useMessageCustom();
  if (!sender) return null;
  if (runOn) return <span className="sender-pic-gap" aria-hidden="true" />;
  const { contact } = sender;
  const { id, name } = contact ?? sender;
  return null;
}
