import { useContext } from 'react';
import { MessageParts } from '~/conversation/kit/MessageParts';
import { useMessage } from '~/conversation/kit/Messages';
import { partRenderers } from '~/conversation/parts/partRenderers';
import { ReactionsRow } from '~/conversation/reactions/ReactionsRow';
import { ThreadActionsContext } from '~/conversation/thread/actions/context';
import { useHasStopKey } from '~/conversation/thread/actions/turnStop';
import { groupMessageParts } from '~/conversation/timeline/partGroups';
import { useRowItem } from '~/conversation/timeline/useRowItem';
import { TopPlayKey } from '~/conversation/voice/keys/TopPlayKey';
import { agentLabel } from '~/core/sessions/harnesses';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { messageWords } from './keys/messageWords';
import { ReplyFooter } from './keys/ReplyFooter';
import { MessageRow } from './MessageRow';
import { MessageTime, PeerNote } from './marks';
import { ReplyQuote } from './ReplyQuote';
import { SenderPicture } from './SenderPicture';

const LazyPlacesCard = lazyPart(async () => (await import('~/conversation/cards/PlacesCard')).PlacesCard);

/** A small map of the places and routes that the current message names, if it names any. */
function PlacesCardHost() {
  const { message, session } = useRowItem();
  const places = message?.places;
  if (!places?.some(({ points }) => points.length)) return null;
  return <LazyPlacesCard places={places} session={session} />;
}

/** A reply of the agent, or what another person wrote in a chat with people. */
export function AgentMessageRow() {
  const t = useTranslate();
  const { id, content, status, createdAt } = useMessage();
  const { message } = useRowItem();
  const hasStopKey = useHasStopKey(id);
  const agent = useContext(ThreadActionsContext)?.with.get().agent;
  if (!content.length) return null;
  const sender = message?.sender;
  if (message?.compacted) return <MessageRow className="compacted">{t('thread.compacted')}</MessageRow>;

  const running = status === 'running';
  const text = running ? '' : messageWords(content);
  return (
    <MessageRow
      className={running ? 'agent speaking' : 'agent'}
      by={sender?.name ?? (agent && agentLabel(agent))}
      reply={text ? { id, text, name: sender?.name } : undefined}
    >
      <PeerNote />
      <div className="bubble-row">
        <SenderPicture />
        <div className="bubble-col">
          <div className="bubble">
            <ReplyQuote />
            <TopPlayKey />
            <MessageParts group={groupMessageParts} renderers={partRenderers} />
          </div>
          <PlacesCardHost />
          <ReactionsRow />
          <ReplyFooter
            time={!running && createdAt && <MessageTime at={createdAt} />}
            done={!running}
            stop={hasStopKey}
          />
        </div>
      </div>
    </MessageRow>
  );
}
