import { useEffect, useState } from 'react';
import { useAnswerContext } from '~/conversation/AnswerContext';
import type { ReplyAction, ReplySuggestion } from '~/core/thread/liveRecords';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { ActionConfirm } from './ActionConfirm';
import type { ChipSends } from './ChipSends';
import { ChipsRow } from './ChipsRow';
import { ActionChip, ReplyChip } from './chips';
import { actionSet, suggestionSet } from './sets';
import './suggestions.css';

interface ReplyChipsProps {
  suggestions: ReplySuggestion[];
  actions: ReplyAction[];
  sends: ChipSends;
  /** Sends a reply; `from` is "agent" for one that the agent itself suggests. False when it was refused. */
  onSend: (text: string, from?: string) => Promise<boolean>;
  onAction: (action: ReplyAction) => void;
}

/** What the newest reply suggests: answers to send, and things to do. */
export function ReplyChips({ suggestions, actions, sends, onSend, onAction }: ReplyChipsProps) {
  const t = useTranslate();
  const { fill } = useAnswerContext();
  const used = useStore(sends.used);
  const sent = useStore(sends.sent);
  const [asked, setAsked] = useState<{ action: ReplyAction; set: string }>();
  const set = suggestionSet(suggestions);
  const actionsSet = actionSet(actions);

  useEffect(() => {
    if (!set) sends.used.set('');
  }, [set, sends]);

  const replies = set === used ? [] : suggestions;
  if (sent || !(replies.length || actions.length)) return null;
  if (asked?.set === actionsSet) {
    const answer = (run: boolean) => () => {
      setAsked(undefined);
      if (run) onAction(asked.action);
    };
    return <ActionConfirm label={asked.action.label} onYes={answer(true)} onNo={answer(false)} />;
  }

  const isByAgent = ({ source, agent }: ReplySuggestion) => source === 'agent' && Boolean(agent);
  const by = replies.find(isByAgent)?.agent;
  const send = (reply: ReplySuggestion) => {
    const from = isByAgent(reply) ? 'agent' : undefined;
    void sends.send(reply.text, set, () => onSend(reply.text, from));
  };
  return (
    <div className="suggestions">
      {by && (
        <p className="hint" data-testid="chips-from">
          {t('composer.chipsFrom', { name: by })}
        </p>
      )}
      <ChipsRow replySet={replies.length ? set : ''} actionSet={actionsSet}>
        {replies.map((reply, at) => {
          const n = at + 1;
          return <ReplyChip key={n} reply={reply} n={n} onTap={() => send(reply)} onHold={() => fill?.(reply.text)} />;
        })}
        {actions.map((action, at) => {
          const key = String(at);
          const tap = () => (action.confirm ? setAsked({ action, set: actionsSet }) : onAction(action));
          return <ActionChip key={key} action={action} onTap={tap} />;
        })}
      </ChipsRow>
    </div>
  );
}
