/*
 * Shows what can be done with the newest reply: send a suggestion, use a draft, or start an
 * action. A tap on a reply chip goes through the tap guard to chips.send, while a hold opens a
 * menu or fills the text box. An action chip either runs at once or first swaps the whole row for
 * a yes-or-no question. The menu and the question each remember the set they were opened for and
 * close when that set changes. Which action is running is kept in a store outside the component,
 * under the session, so it survives unmounting.
 */
import { useState } from 'react';
import { useThreadActions } from '~/conversation/actions/context';
import { LazyChipMenu } from '~/conversation/lazyParts';
import type { ReplyAction, ReplySuggestion } from '~/core/thread/state';
import { useTranslate } from '~/i18n/runtime';
import { createStore, useStore } from '~/lib/store';
import { sleep } from '~/lib/time';
import { Key } from '~/shell/ui/Key';
import { useTapGuard } from '~/shell/ui/useTapGuard';
import { usePatterns } from '~/speech/player/chips/patterns';
import { ChipsRow } from './ChipsRow';
import { ActionChip, Chip, DraftChips, ReplyChip } from './chips';
import type { ReplyDraft } from './useReplyDraft';
import { chipOrigin, offeringAgent, type Suggestions } from './useSuggestions';
import './suggestions.css';

/**
 * A lower limit on how long the chips stay held after an action starts. An action done in 50 ms
 * still holds them for 600 ms; one that takes 2 s holds them for 2 s.
 */
const secondTapMs = 600;

/** The action that has been started in each thread. It outlives the page. */
const started = createStore<Readonly<Record<string, string | undefined>>>({});

interface ActionConfirmProps {
  label: string;
  onYes: () => void;
  onNo: () => void;
}

/** Asks for a yes or no before an action that needs confirmation runs. */
function ActionConfirm({ label, onYes, onNo }: ActionConfirmProps) {
  const t = useTranslate();
  const question = t('composer.actionAsk', { label });
  return (
    <div className="action-confirm" role="alertdialog" aria-label={question} data-testid="action-confirm">
      <span>{question}</span>
      <Key look="primary" data-testid="action-confirm-yes" onClick={onYes}>
        {t('composer.actionYes')}
      </Key>
      <Key data-testid="action-confirm-no" onClick={onNo}>
        {t('composer.actionNo')}
      </Key>
    </div>
  );
}

/** Identifies the set of actions that a reply offers. */
const actionSet = (actions: ReplyAction[]) =>
  actions.map(({ kind, label, target = '' }) => [kind, label, target].join(':')).join('\n');

interface ReplyChipsProps {
  chips: Suggestions;
  draft: ReplyDraft;
  actions: ReplyAction[];
  onAction: (action: ReplyAction) => Promise<void>;
  /** Returns the reply that the chips answer. */
  context: () => string;
}

/** The chips under the newest reply: answers to send, a draft, and things to do. */
export function ReplyChips({ chips, draft, actions, onAction, context }: ReplyChipsProps) {
  const t = useTranslate();
  const { session, fillOnce } = useThreadActions();
  const { set, shown } = chips;
  const patterns = usePatterns(session, shown.length > 0);
  const running = useStore(started, (all) => all[session]);
  // The set is stored with the action, so that a question about one reply's offer cannot linger
  // over another's.
  const [confirm, setConfirm] = useState<{ action: ReplyAction; set: string }>();
  const [menu, setMenu] = useState<{ chip: ReplySuggestion; set: string }>();
  // Setting state while rendering makes React render again at once, before the outdated menu
  // reaches the screen. The next pass finds menu undefined, so this cannot loop.
  if (menu && (menu.set !== set || !shown.length)) setMenu(undefined);
  const actionsSet = actionSet(actions);
  if (confirm && confirm.set !== actionsSet) setConfirm(undefined);
  // Another answer may have taken a chip's place while the finger was on its way.
  const { guarded } = useTapGuard([...shown.map(({ text }) => text), actionsSet].join('\n'));
  const run = async (action: ReplyAction) => {
    // Called without a label, this marks the session as free again. The spread keeps what runs in
    // other sessions.
    const note = (label?: string) => started.set((all) => ({ ...all, [session]: label }));
    // Reads the store itself, not the running value from the last render. Two taps before the next
    // render would both see the old value there, and the action would run twice.
    if (started.get()[session]) return;
    note(action.label);
    // A second tap within a moment means the first.
    await Promise.all([onAction(action), sleep(secondTapMs)]);
    note();
  };
  // The whole block gives way while a sent suggestion can be undone. This return has to stay below
  // the hooks, which React needs in the same order on every render.
  if (chips.undo || !(shown.length || actions.length || draft.on)) return null;

  if (confirm) {
    const close = () => setConfirm(undefined);
    const confirmed = () => {
      // The question closes first, so the chips are back, with this one marked busy, while the
      // action runs.
      close();
      void run(confirm.action);
    };
    return <ActionConfirm label={confirm.action.label} onYes={confirmed} onNo={close} />;
  }

  const tones = patterns.filter(({ kind }) => kind === 'tone');
  const answers = patterns.find(({ kind }) => kind === 'answers');
  if (menu) {
    const { chip } = menu;
    const close = () => setMenu(undefined);
    return (
      <div className="chips-block">
        <LazyChipMenu
          text={chip.text}
          tones={tones}
          answers={answers}
          context={context}
          onEdit={() => {
            close();
            fillOnce(chip.text);
          }}
          onRewritten={(text) => chips.send(text, chipOrigin(chip))}
          onAlternatives={(replies) => {
            close();
            chips.showAlternatives(replies);
          }}
          onClose={close}
        />
      </div>
    );
  }

  // With no tone and no answers pattern the menu would have nothing to offer, so the hold puts the
  // text into the box instead.
  const hold = (chip: ReplySuggestion) => (tones.length || answers ? setMenu({ chip, set }) : fillOnce(chip.text));
  const hintOf = (chip: ReplySuggestion) => {
    const name = offeringAgent(chip);
    return name ? `${t('composer.chipsFrom', { name })} · ${t('composer.chipHint')}` : t('composer.chipHint');
  };
  // The line above the chips names just the first agent found among the shown replies. Each chip's
  // own hint names the agent that offered that one.
  const agent = shown.map(offeringAgent).find(Boolean);
  return (
    <div className="chips-block">
      {agent && (
        <p className="hint" data-testid="chips-from">
          {t('composer.chipsFrom', { name: agent })}
        </p>
      )}
      <ChipsRow replySet={shown.length ? set : ''} actionSet={actionsSet}>
        {draft.on && <DraftChips draft={draft} withReplies={!shown.length} />}
        {shown.map((chip, index) => (
          <ReplyChip
            key={chip.text}
            reply={chip}
            n={index + 1}
            hint={hintOf(chip)}
            onTap={() => guarded(() => chips.send(chip.text, chipOrigin(chip)))}
            onHold={() => hold(chip)}
          />
        ))}
        {chips.showsAlternatives && (
          <Chip className="chips-back" data-testid="chips-back" onClick={chips.dropAlternatives}>
            <span aria-hidden="true">{'↩\uFE0E'}</span>
            {t('composer.chipsBack')}
          </Chip>
        )}
        {actions.map((action) => (
          <ActionChip
            key={actionSet([action])}
            action={action}
            onTap={() => guarded(() => (action.confirm ? setConfirm({ action, set: actionsSet }) : void run(action)))}
            waits={running !== undefined}
            busy={running === action.label}
          />
        ))}
      </ChipsRow>
    </div>
  );
}
