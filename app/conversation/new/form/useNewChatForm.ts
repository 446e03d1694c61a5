/*
 * Joins the stored choices for a new chat with what the chosen server offers, and works out on
 * each render what they come to. The order matters: the place gives the folder that decides the
 * agent, the agent and login decide which models are loaded, and those decide which model and plan
 * count. Edits go back to the stored choices through `change`, and the next render derives the
 * rest again. Meanwhile a poller rereads the harnesses while the agent can't answer, and an effect
 * clears a persona or role that the agent refuses.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { changeChoices } from '~/conversation/new/choices';
import { fetchNewSessionSettings, type NewSessionSettings } from '~/core/api/conversations/sessionSettings';
import { fetchAgentSettings } from '~/core/api/settings/agents';
import { fetchHarnesses } from '~/core/api/settings/harnesses';
import { fetchPresets } from '~/core/api/settings/presets';
import type { NewChatChoices, NewChatForm } from '~/core/model/newChatChoices';
import { useFeature } from '~/core/net/features/featureHooks';
import { isSameServer } from '~/core/net/routing/byServer';
import { canAnswer, newChatAgentLabel } from '~/core/sessions/newChat';
import type { useSessions } from '~/core/sessions/sessions';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { useVisiblePoller } from '~/lib/async/poller';
import { useLoad } from '~/lib/async/useLoad';
import { loginKey, newChatOptions, resolveAgent, resolveModel } from './form';
import { placeLabel, placesWith, resolvePlace } from './place';
import { isPrivateMode, refusedChoices } from './scopes';

/** So often the agents are read while the chosen one can't answer. */
const missingAgentMs = 10_000;

/** The models of an agent's login. Each answer is kept while the screen is open. */
function useAgentChoices(agent: string, profile: string, server: string): NewSessionSettings | undefined {
  const [known, setKnown] = useState<ReadonlyMap<string, NewSessionSettings>>(new Map());
  const key = loginKey(agent, profile);
  // The key turns null once this login has an answer, so returning to an earlier agent uses the
  // kept one.
  useLoad(known.has(key) ? null : key, async (signal) => {
    const settings = await fetchNewSessionSettings({ signal, server }, agent, profile);
    // Copies the newest map, so an answer for another login that came in meanwhile is kept, and
    // React sees a new object and renders.
    setKnown((all) => new Map(all).set(key, settings));
  });
  // Undefined until the answer is in; resolveModel then falls back to what it assumes of the
  // agent.
  return known.get(key);
}

interface FormInput {
  choices: NewChatChoices;
  /** What is known of all servers. */
  list: ReturnType<typeof useSessions>;
  showStatus: (status: { text: string }) => void;
}

/** The choices for a new chat, what the server offers for them, and what they come to. Offers that fail stay hidden. */
export function useNewChatForm({ choices, list, showStatus }: FormInput) {
  const t = useTranslate();
  const { form, server, linkedFolder, about } = choices;
  // Merges into the form as it is when the change is applied, not as it was rendered, so two
  // changes in a row don't undo each other.
  const change = (part: Partial<NewChatForm>) => changeChoices((now) => ({ form: { ...now.form, ...part } }));

  const serverDecides = useFeature('default_agent', server);
  const readHarnesses = (signal: AbortSignal) => fetchHarnesses({ signal, server });
  const harnessLoad = useLoad('harnesses', readHarnesses);
  const harnesses = harnessLoad.data?.agents ?? [];
  const offers = useLoad('presets', (signal) => fetchPresets({ signal, server })).data;
  // While this is undefined and the server decides, resolveAgent marks its agent as a guess.
  const setting = useLoad(serverDecides ? 'default agent' : null, (signal) =>
    fetchAgentSettings({ signal, server }),
  ).data;

  const ownPlaces = list.places.filter((place) => !place.server || isSameServer(place.server.base, server));
  // Of a server that names no places, the list may know nothing yet.
  const arePlacesKnown = ownPlaces.length > 0 && !list.loading && !list.stale && !list.error;
  // The linked folder counts as a place even if the server doesn't list it, so it is not reported
  // as gone.
  const places = placesWith(ownPlaces, linkedFolder);
  const roots = offers?.project_roots ?? [];
  const place = resolvePlace(form, { places, arePlacesKnown, roots, contextFolder: about?.folder ?? '' });
  const {
    agent,
    profile,
    isGuess,
    entry: harness,
  } = resolveAgent(form, place.agentFolder, { harnesses, serverDecides, setting });
  // The user installs it, or signs in, on another page or at the server itself.
  const isMissing = harness !== undefined && !canAnswer(harness);
  // Each reading replaces the loaded harnesses, so the polling ends by itself once the agent can
  // answer.
  useVisiblePoller(
    async (signal) => harnessLoad.setData(await readHarnesses(signal)),
    () => missingAgentMs,
    isMissing,
  );
  const agentChoices = useAgentChoices(agent, profile, server);
  const model = resolveModel(form, agent, profile, agentChoices);

  // A guessed agent refuses nothing, since the real one may accept the persona or role, and a
  // dropped choice would not come back.
  const refused = isGuess ? [] : refusedChoices(form, offers?.scope ?? {}, agent);
  // An effect event reads the current refusals, form and agent without making them dependencies of
  // the effect below.
  const dropRefused = useEffectEvent(() => {
    const ids = formatItems(refused.map((kind) => form[kind]));
    change(Object.fromEntries(refused.map((kind) => [kind, ''])));
    showStatus({ text: t('newChat.personaDropped', { agent: newChatAgentLabel(agent), ids }) });
  });
  const isRefused = refused.length > 0;
  // `refused` is a new array on each render, so the effect depends on the boolean. Clearing the
  // choices turns it false again, which lets a later refusal run the effect anew.
  useEffect(() => {
    if (isRefused) dropRefused();
  }, [isRefused]);

  return {
    form,
    change,
    harnesses,
    offers,
    offersQuick: useFeature('quick', server),
    places,
    place,
    where: placeLabel(t, place),
    agent,
    profile,
    harness,
    agentChoices,
    ...model,
    isPrivate: isPrivateMode(offers, form.persona, model.model),
    outcome: newChatOptions(form, { ...model, place, agent, profile, serverDecides }),
  };
}

export type NewChatSetup = ReturnType<typeof useNewChatForm>;
