/*
 * Explains why the chosen agent might not answer and links to the agent settings. The cases are
 * tested from broad to narrow: no agent present at all, the chosen one not installed, then its
 * sign-in state. The first that applies decides what is shown, and an agent that is present and
 * signed in gets no note. `SendWhy` makes the same first distinction for the send key.
 */
import { Link } from 'react-router';
import { usePageServer } from '~/core/net/pageServer';
import { setSettingsServer } from '~/core/net/routing/pinnedServers';
import { agentDisplayName } from '~/core/sessions/newChat';
import { useTranslate } from '~/i18n/runtime';
import { Note } from '~/shell/ui/Note';
import type { NewChatSetup } from './form/useNewChatForm';

const agentSettings = '/settings/agents';

/**
 * An empty list does not count as having no agent: `[]` gives false, while one harness that is not
 * present gives true.
 */
const hasNoAgent = ({ harnesses }: NewChatSetup) => harnesses.length > 0 && !harnesses.some(({ present }) => present);

/** Tells when the chosen agent could not answer, and leads to where that is put right. */
export function AgentNotes({ setup }: { setup: NewChatSetup }) {
  const t = useTranslate();
  const server = usePageServer();
  const { agent, harness } = setup;
  const name = agentDisplayName(agent);
  // The click handler runs before the link navigates, so the settings open for the server this
  // page uses.
  const link = (label: string, className = 'link') => (
    <Link className={className} to={agentSettings} onClick={() => setSettingsServer(server)}>
      {label}
    </Link>
  );

  if (hasNoAgent(setup)) {
    return (
      <section className="agent-note" data-testid="no-agent">
        <h2>{t('newChat.noAgentTitle')}</h2>
        <p>{t('newChat.noAgent')}</p>
        {link(t('newChat.setUpAgent'), 'key primary')}
      </section>
    );
  }
  // Without data on the chosen agent nothing can be said about it.
  if (!harness) return null;
  if (!harness.present) {
    return (
      <section className="agent-note" data-testid="not-installed">
        <p>{t('newChat.notInstalled', { name })}</p>
        {link(t('newChat.installAgent', { name }), 'key primary')}
      </section>
    );
  }
  // The two can hold together. For `opencode`, `out` shows both paragraphs, `in` shows none, and
  // any other value shows only the free one. Another agent gets a note only for `out`.
  const isFree = agent === 'opencode' && harness.auth !== 'in';
  const isSignedOut = harness.auth === 'out';
  if (!isFree && !isSignedOut) return null;
  return (
    <section className="agent-note">
      {isFree && <p>{t.rich('newChat.opencodeFree', { link: link(t('settings.codingAgents')) })}</p>}
      {isSignedOut && <p>{t.rich('newChat.signedOut', { link: link(t('newChat.signIn')) })}</p>}
    </section>
  );
}

/** Says why the send key does nothing while the chosen agent is not installed. */
export function SendWhy({ setup }: { setup: NewChatSetup }) {
  // Assumes that sending is already blocked: whenever some agent is present or the list is empty,
  // it names the missing installation.
  const t = useTranslate();
  const name = agentDisplayName(setup.agent);
  return (
    <Note testId="send-why">
      {t(hasNoAgent(setup) ? 'newChat.sendNeedsAgent' : 'newChat.sendNeedsInstall', { name })}
    </Note>
  );
}
