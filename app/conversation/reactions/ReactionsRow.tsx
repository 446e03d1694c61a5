/*
 * Draws the reaction chips of one message row and the sheets reached from them. ReactionsRow needs
 * the thread's actions, OwnReactions decides whether the row has anything to show, and Reactions
 * does the work. The user's newest choice and the id of the message with the open sheet come from
 * stores shared by the thread. The forward sheet and pattern panel are local state, so they last
 * only while Reactions stays mounted.
 */
import { useContext, useState } from 'react';
import { ThreadActionsContext, useThreadActions } from '~/conversation/actions/context';
import type { MessageRef, ThreadActions } from '~/conversation/actions/ThreadActions';
import { LazyForwardSheet, LazyPatternPanel, LazyReactSheet } from '~/conversation/lazyParts';
import { useMessage, useRowItem } from '~/conversation/rows/Messages';
import { messageSummary, messageToForward, messageWords } from '~/conversation/rows/messageWords';
import type { ReplyPattern } from '~/core/api/conversations/patterns';
import type { Reaction } from '~/core/model/messageTypes';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useStore } from '~/lib/store';
import { mergeMyReaction, myReactionKey } from './myReaction';
import './reactions.css';

/**
 * Pressing the user's own chip sends an empty key, which removes the reaction; pressing another
 * sends that chip's key. The number is left out for a count of 1, but the label still gets it.
 */
function ReactionChips({ reactions, msg }: { reactions: Reaction[]; msg: MessageRef }) {
  const t = useTranslate();
  const actions = useThreadActions();
  return (
    <div className="msg-reactions" data-testid="reactions">
      {reactions.map(({ key, count, mine = false, by }) => (
        <button
          key={key}
          type="button"
          className={classNames('reaction', mine && 'mine')}
          aria-pressed={mine}
          aria-label={t('thread.react.chip', { key, n: count, by: formatItems(by) }).trim()}
          title={formatItems(by)}
          onClick={() => actions.react(msg, mine ? '' : key)}
        >
          {key}
          {count > 1 && <span className="reaction-n">{count}</span>}
        </button>
      ))}
    </div>
  );
}

function Reactions({ choice, sheetOpen }: { choice?: string; sheetOpen: boolean }) {
  const t = useTranslate();
  const { id, role, content } = useMessage();
  const { message, session } = useRowItem();
  const { reactions, sender, peer } = message ?? {};
  const actions = useThreadActions();
  // Kept here and not in the reaction sheet, so that forwarding goes on after that sheet has
  // closed.
  const [forwarding, setForwarding] = useState(false);
  // The number makes a second run of the same pattern a new panel.
  const [run, setRun] = useState<{ pattern: ReplyPattern; number: number }>();

  // When this is empty, the reaction sheet gets no onPattern.
  const text = messageWords(content);
  const msg = { id, text: messageSummary(t, content), role };
  // With 👍 at 2 including the user's and a choice of ❤️, this gives 👍 1 and ❤️ 1.
  const shown = mergeMyReaction(reactions ?? [], choice);
  return (
    <>
      {shown.length > 0 && <ReactionChips reactions={shown} msg={msg} />}
      {run && (
        <LazyPatternPanel
          key={run.number}
          pattern={run.pattern}
          session={session}
          text={text}
          onClose={() => setRun(undefined)}
        />
      )}
      {sheetOpen && (
        <LazyReactSheet
          msg={msg}
          name={role === 'assistant' ? (sender ?? peer)?.name : undefined}
          mine={myReactionKey(shown)}
          onClose={() => actions.reactions.sheet.set(null)}
          onForward={() => setForwarding(true)}
          onPattern={text ? (pattern) => setRun({ pattern, number: (run?.number ?? 0) + 1 }) : undefined}
        />
      )}
      {forwarding && (
        <LazyForwardSheet
          from={session}
          words={msg.text}
          onSend={(sessions) => actions.forward({ id, text: messageToForward(content) }, sessions)}
          onClose={() => setForwarding(false)}
        />
      )}
    </>
  );
}

function OwnReactions({ actions }: { actions: ThreadActions }) {
  const { id } = useMessage();
  const reactions = useRowItem().message?.reactions ?? [];
  // Undefined means no local choice, while an empty text means the reaction was removed;
  // mergeMyReaction treats the two differently.
  const choice = useStore(actions.reactions.shown, (all) => all.get(id)?.key);
  const sheetOpen = useStore(actions.reactions.sheet, (open) => open === id);
  // Most rows never have any of this, and stay cheap. What the sheet has opened must outlive the sheet.
  const [wasOpened, setWasOpened] = useState(false);
  // Sets state while rendering, which React allows for a component's own state; the check of
  // wasOpened keeps it from looping.
  if (sheetOpen && !wasOpened) setWasOpened(true);
  return (reactions.length > 0 || choice || wasOpened) && <Reactions choice={choice} sheetOpen={sheetOpen} />;
}

/** The reactions under a message, its reaction sheet, and what that sheet opens. */
export function ReactionsRow() {
  // The hooks that need actions sit in OwnReactions, because this component may render nothing.
  const actions = useContext(ThreadActionsContext);
  return actions && <OwnReactions actions={actions} />;
}
