/*
 * Draws the page on which a new conversation is written, for an agent or for a person, around a
 * thread view that has no messages. The form and texting hooks turn the `choices` prop into a
 * setup, from which `readRequest` makes a request, a problem text or both, and that pair goes to
 * the send hook. The text box, the page chip, the saved drafts and the send hook share one
 * composer, and notes from the hooks end in one `status` state. Once a person is chosen, the
 * agent's chips, tools, notes and saved drafts give way to the texting area.
 */
import { useState } from 'react';
import { useLocation } from 'react-router';
import { focusComposer } from '~/composer/composerBox';
import { SavedDraftsList } from '~/composer/draft/SavedDraftsList';
import { useComposer } from '~/composer/useComposer';
import type { ViewOptions } from '~/conversation/context/threadRuntime';
import { StatusNoteLine } from '~/conversation/footer/StatusNoteLine';
import { ThreadView, type ViewSlots } from '~/conversation/page/ThreadView';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import type { NewChatChoices, NewChatRequest } from '~/core/model/newChatChoices';
import { isSameServer } from '~/core/net/routing/byServer';
import { useDemoMode } from '~/core/servers/pairingHooks';
import type { ServerInUse } from '~/core/servers/pairings';
import { hostOf } from '~/core/servers/serverBase';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { newChatAgentLabel } from '~/core/sessions/newChat';
import { useSessions } from '~/core/sessions/sessions';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { createStore } from '~/lib/store';
import { SkipKey } from '~/shell/focus/SkipKey';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { NotInDemo } from '~/shell/ui/feedback/NotInDemo';
import { Toast } from '~/shell/ui/feedback/Toast';
import { Note } from '~/shell/ui/Note';
import { LazySpeechControls } from '~/speech/player/LazySpeechControls';
import { AgentNotes, SendWhy } from './AgentNotes';
import { FiledTags, NewChatTools, WhereChip } from './chips';
import { readEntry } from './entry';
import { draftsAgentsMd } from './form/place';
import { type NewChatSetup, useNewChatForm } from './form/useNewChatForm';
import { NewChatHeader } from './NewChatHeader';
import { NotStarted } from './NotStarted';
import { AboutChip, usePageAbout } from './pageAbout';
import { fileServer } from './send/carryFiles';
import { useSendNewChat } from './send/useSendNewChat';
import type { NewChatSheet } from './sheet/NewChatSheets';
import { type Texting, TextingArea, ToRow, useTexting } from './texting';
import { useNewChatDrafts } from './useNewChatDrafts';
import './newChat.css';

const LazyNewChatSheets = lazyPart(async () => (await import('./sheet/NewChatSheets')).NewChatSheets);

/**
 * One array for all renders, so that `ThreadView` gets the same reference each time; a literal in
 * the JSX would be a new list on every render.
 */
const noItems: TimelineItem[] = [];
const agentsWithCommands = ['claude', 'opencode'];

function agentViewOptions(t: Translate, { agent, harness, place }: NewChatSetup, server: string): ViewOptions {
  // The same flag picks the placeholder and lets an empty message through, so the hint and the
  // rule can't disagree.
  const sendEmpty = draftsAgentsMd(place);
  // Only `present === false` disables the box. While `harness` is undefined, the comparison is
  // false and the user can type.
  return {
    placeholder: t(sendEmpty ? 'newChat.draftPlaceholder' : 'newChat.placeholder'),
    sendEmpty,
    disabled: harness?.present === false,
    slashFor: agentsWithCommands.includes(agent) ? { cwd: place.cwd, agent, server } : undefined,
  };
}

/** All that the first message needs, as the screen stands now, or why it can't be sent yet. */
function readRequest(
  t: Translate,
  choices: NewChatChoices,
  { agent, where, place, outcome }: NewChatSetup,
  { way, isGone }: Texting,
): { request?: NewChatRequest; problem: string } {
  const chat = { choices, agent, where };
  const { person } = choices;
  if (person) {
    // For a person, this text is filled in even when `way` is there and the request is complete.
    // Whether the message can go is told by `request`, not by an empty `problem`.
    const problem = t(isGone ? 'newChat.personGone' : 'newChat.textPickWay', { name: person.name });
    return { request: way && { ...chat, way }, problem };
  }
  // For an agent, `problem` is a translation key, and it becomes an empty string when there is
  // none.
  const { options, problem } = outcome;
  return { request: options && { ...chat, options }, problem: problem ? t(problem, { name: place.name }) : '' };
}

interface NewChatScreenProps {
  /** Whom and what the words are for. Key the screen by the server. */
  choices: NewChatChoices;
  /**
   * An empty list is not taken to mean that the chosen server is gone.
   */
  servers: ServerInUse[];
}

/** Starts a conversation with an agent or a person. It looks like an empty one, with the choices around its composer. */
export function NewChatScreen({ choices, servers }: NewChatScreenProps) {
  const t = useTranslate();
  // The assistant key and carried words may also arrive while the screen is open.
  const arrival = readEntry(useLocation());
  // Frozen at the first render: the screenshot, the saved draft and `toPerson` count once, even if
  // the location's state changes later. `start` and `carry` are read from the live `arrival`
  // instead.
  const [entry] = useState(arrival);
  const { server } = choices;
  const chosen = servers.find(({ base }) => isSameServer(base, server));
  const [status, showStatus] = useState<StatusNote | null>(null);
  const [sheet, openSheet] = useState<NewChatSheet | null>(null);
  const list = useSessions();
  const demo = useDemoMode();
  const composer = useComposer(newChatDraftKey);
  const { handle } = composer;

  const setup = useNewChatForm({ choices, list, showStatus });
  const { form, where, agent, isPrivate } = setup;
  const texting = useTexting(choices);
  const { person } = texting;
  const about = usePageAbout(choices, entry.shot, composer);
  // Off while a person is chosen, since saved drafts are offered for agents only.
  const drafts = useNewChatDrafts({ handle, server, enabled: !person, isPrivate, arriving: entry.savedDraft });
  // A store made once, not a state: `ThreadView` writes to it and the send hook is handed it,
  // without this screen being drawn again.
  const [voiceMode] = useState(() => createStore(false));
  // With servers A and B and choices for C this is true; with no servers at all it is false,
  // whatever the choices say.
  const isServerGone = servers.length > 0 && !chosen;
  // A server that is gone comes before everything else: even a complete form gives no request
  // then, and the reason names the host.
  const { request, problem } = isServerGone
    ? { request: undefined, problem: t('threads.serverNeedsPairing', { server: hostOf(server) }) }
    : readRequest(t, choices, setup, texting);
  // Compares the untranslated key, because `problem` above already holds text in the user's
  // language.
  const isPlaceGone = !person && setup.outcome.problem === 'newChat.placeGone';
  // A microphone request that has just arrived wins over the first one; if the present location
  // has none, the first stays in force. The rest of the entry is that of the first render.
  const { sendNewChat, sendWordsToThread } = useSendNewChat({
    entry: { ...entry, micAsk: arrival.micAsk ?? entry.micAsk },
    composer,
    request,
    problem,
    voiceMode,
    showStatus,
  });
  const agentTitle = where ? t('newChat.titleIn', { where }) : t('home.newChat');
  const title = person ? t('newChat.textTitle', { name: person.name }) : agentTitle;
  // The row for people appears if one is chosen, if the address asked for it, or if the list has
  // at least one matrix session with a contact. Otherwise, the screen speaks of agents only.
  const offersPeople =
    person !== undefined ||
    entry.toPerson ||
    list.sessions.some(({ harness, contact }) => harness === 'matrix' && contact);
  // With a person, `disabled`, `sendEmpty` and `slashFor` stay unset, so an agent that is not
  // present can't block a text to a person.
  const options: ViewOptions = {
    ...(person
      ? { placeholder: t('newChat.textPlaceholder', { name: person.name }) }
      : agentViewOptions(t, setup, server)),
    fileServer,
    start: arrival.start,
    carry: arrival.carry,
    handOffAlways: true,
    readOnly: demo,
  };
  // A missing server or folder is told before a disabled box, and these reasons show only while
  // there is no `status`: dismissing a note brings the reason back.
  const whyNot =
    isServerGone || isPlaceGone ? <Note failed>{problem}</Note> : options.disabled && <SendWhy setup={setup} />;
  // Demo mode replaces the whole middle part, while the chips and tools around the box depend only
  // on `person`.
  const slots: ViewSlots = {
    empty: demo ? (
      <NotInDemo />
    ) : (
      <div className="new-pickers">
        <NotStarted showStatus={showStatus} />
        {person || texting.isSearching ? (
          <TextingArea texting={texting} />
        ) : (
          <>
            <AgentNotes setup={setup} />
            {list.error && (
              <LoadState of={{ data: undefined, error: new Error(list.error), loading: false, reload: list.reload }} />
            )}
            <SavedDraftsList drafts={drafts.drafts} load={drafts.load} onOpen={drafts.open} onDelete={drafts.discard} />
            <FiledTags tags={form.tags} onChange={(tags) => setup.change({ tags })} />
          </>
        )}
      </div>
    ),
    speechBar: <LazySpeechControls />,
    status: status ? <StatusNoteLine note={status} onDismiss={() => showStatus(null)} /> : whyNot,
    composerChip: !person && (
      <>
        <AboutChip about={about} />
        <WhereChip setup={setup} onOpen={() => openSheet('choices')} />
      </>
    ),
    tools: !person && <NewChatTools setup={setup} drafts={drafts} />,
  };

  return (
    <main className="page thread-page new-chat">
      <SkipKey onClick={() => focusComposer()}>{t('composer.toTextBox')}</SkipKey>
      <NewChatHeader title={title} hasProject={!person} server={server} servers={servers} openSheet={openSheet} />
      {offersPeople && <ToRow texting={texting} agentName={newChatAgentLabel(agent)} autoFocus={entry.toPerson} />}
      {drafts.notice && (
        <Toast
          testId="saved-toast"
          failed={drafts.notice.failed}
          onUndo={drafts.notice.act?.run}
          onDismiss={drafts.dismissNotice}
        >
          {drafts.notice.text}
        </Toast>
      )}
      <ThreadView
        items={noItems}
        composer={composer}
        onSend={sendNewChat}
        options={options}
        slots={slots}
        threadVoice={{ onVoiceMode: voiceMode.set }}
      />
      {sheet && (
        <LazyNewChatSheets
          server={server}
          sheet={sheet}
          title={title}
          setup={setup}
          onPickThread={sendWordsToThread}
          onClose={() => openSheet(null)}
        />
      )}
    </main>
  );
}
