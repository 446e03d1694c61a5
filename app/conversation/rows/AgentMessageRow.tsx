import { useContext } from 'react';
import { Link } from 'react-router';
import { ThreadActionsContext } from '~/conversation/actions/context';
import { useHasStopKey } from '~/conversation/actions/turnStop';
import { MessageParts, partRenderers } from '~/conversation/parts/MessageParts';
import { ReactionsRow } from '~/conversation/reactions/ReactionsRow';
import { TopPlayKey } from '~/conversation/voice/reading/MessagePlayKey';
import { agentLabel } from '~/core/model/harnesses';
import { usePageServer } from '~/core/net/pageServer';
import { SessionIdContext } from '~/files/chips/sessionContext';
import { formatDate, useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useTimeZone, useToday } from '~/lib/clock';
import { isRealTime, localDay } from '~/lib/time';
import { personPath } from '~/people/personPath';
import { ContactAvatar } from '~/shell/controls/avatar/ContactAvatar';
import { ReplyFooter } from './keys/ReplyFooter';
import { MessageRow, PeerNote, ReplyQuote } from './MessageRow';
import { useMessage, useRowItem } from './Messages';
import { messageWords } from './messageWords';
import '~/conversation/cards/PlacesCard.css';

const LazyPlacesCard = lazyPart(async () => (await import('~/conversation/cards/PlacesCard')).PlacesCard);

/** Who wrote a message of a chat with people: shown once for a run of messages. */
function SenderPicture() {
  const { message, runOn } = useRowItem();
  const sender = message?.sender;
  const session = useContext(SessionIdContext);
  const server = usePageServer();
  if (!sender) return null;
  if (runOn) return <span className="sender-pic-gap" aria-hidden="true" />;
  const { contact, name } = sender;
  const id = contact?.id ?? sender.id;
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
      to={personPath(id, server)}
      state={{ name }}
    >
      {picture}
    </Link>
  );
}

const time = { hour: 'numeric', minute: '2-digit' } as const;

/** When a reply was written: the hour, and the day unless it is today. */
function MessageTime({ at }: { at: Date }) {
  const today = useToday();
  const timeZone = useTimeZone();
  // A timestamp beyond the range of dates would make `toISOString` throw, and take the conversation with it.
  if (!isRealTime(at.getTime())) return null;
  const day = localDay(at) === today ? '' : `${formatDate(at, { day: 'numeric', month: 'short', timeZone })} `;
  return (
    <time className="msg-time" dateTime={at.toISOString()}>
      {day}
      {formatDate(at, { ...time, timeZone })}
    </time>
  );
}

/** A small map of the places and routes that the current message names, if it names any. */
function PlacesCardHost() {
  const { message, session } = useRowItem();
  const places = message?.places;
  if (!places?.some(({ points }) => points.length)) return null;
  return (
    <div className="places-card" data-no-swipe="">
      <LazyPlacesCard places={places} session={session} />
    </div>
  );
}

/** A reply of the agent, or what another person wrote in a chat with people. */
export function AgentMessageRow() {
  const t = useTranslate();
  const { id, content, status } = useMessage();
  const { message } = useRowItem();
  const hasStopKey = useHasStopKey(id);
  const agent = useContext(ThreadActionsContext)?.with.get().agent;
  const { sender, retracted, compacted } = message ?? {};
  if (!content.length && !retracted) return null;
  if (compacted) return <MessageRow className="compacted">{t('thread.compacted')}</MessageRow>;

  const running = status === 'running';
  const text = running || retracted ? '' : messageWords(content);
  return (
    <MessageRow
      className={running ? 'agent speaking' : 'agent'}
      by={sender?.name ?? (agent && agentLabel(agent))}
      reply={text ? { id, text, name: sender?.name } : undefined}
    >
      <PeerNote />
      <div className="bubble-row">
        <SenderPicture />
        {retracted ? (
          <p className="retracted-mark">{t('composer.takenBack')}</p>
        ) : (
          <div className="bubble-col">
            <div className="bubble">
              <ReplyQuote />
              <TopPlayKey />
              <MessageParts renderers={partRenderers} />
            </div>
            <PlacesCardHost />
            <ReactionsRow />
            <ReplyFooter
              time={!running && message && <MessageTime at={new Date(message.at * 1_000)} />}
              done={!running}
              stop={hasStopKey}
            />
          </div>
        )}
      </div>
    </MessageRow>
  );
}
