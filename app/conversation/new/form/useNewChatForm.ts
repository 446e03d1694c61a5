import { useEffect, useEffectEvent, useState } from 'react';
import { changeChoices } from '~/conversation/new/choices';
import { fetchNewSessionSettings, type NewSessionSettings } from '~/core/api/conversations/sessionSettings';
import { fetchServerPlaces, type Place } from '~/core/api/organiser/projects';
import { fetchAgentSettings, fetchHarnesses } from '~/core/api/settings/agents';
import { fetchPresets } from '~/core/api/settings/presets';
import { useDefaultAgentEnabled } from '~/core/net/features/featureHooks';
import type { NewChatChoices, NewChatForm } from '~/core/sessions/drafts/newChatChoices';
import { newChatAgentLabel } from '~/core/sessions/newChat';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { loginKey, newChatOptions, resolveAgent, resolveModel } from './form';
import { placeLabel, placesWith, resolvePlace } from './place';
import { isPrivateMode, refusedChoices } from './scopes';

/** The models of an agent's login. Each answer is kept while the screen is open. */
function useAgentChoices(agent: string, profile: string, at: string): NewSessionSettings | undefined {
  const [known, setKnown] = useState<ReadonlyMap<string, NewSessionSettings>>(new Map());
  const key = loginKey(agent, profile);
  useLoad(known.has(key) ? null : key, async (signal) => {
    const settings = await fetchNewSessionSettings({ signal, at }, agent, profile);
    setKnown((all) => new Map(all).set(key, settings));
  });
  return known.get(key);
}

interface FormInput {
  choices: NewChatChoices;
  /** The server that is to hold the chat, if that is not the current one. */
  server: string | null;
  /** The places of the current server, and whether it has confirmed them. */
  own: { places: Place[]; areKnown: boolean };
  showStatus: (status: { text: string }) => void;
}

/** The choices for a new chat, what the server offers for them, and what they come to. Offers that fail stay hidden. */
export function useNewChatForm({ choices, server, own, showStatus }: FormInput) {
  const t = useTranslate();
  const { form, server: at, linkedFolder, about } = choices;
  const change = (part: Partial<NewChatForm>) => changeChoices((now) => ({ form: { ...now.form, ...part } }));

  const serverDecides = useDefaultAgentEnabled() && !server;
  const harnesses = useLoad('harnesses', (signal) => fetchHarnesses({ signal, at })).data?.agents ?? [];
  const offers = useLoad('presets', (signal) => fetchPresets({ signal, at })).data;
  const setting = useLoad(serverDecides ? 'default agent' : null, (signal) => fetchAgentSettings({ signal, at })).data;
  const targetPlaces = useLoad(server, (signal) => fetchServerPlaces(server ?? '', signal)).data;

  const places = placesWith(server ? (targetPlaces ?? []) : own.places, linkedFolder);
  const arePlacesKnown = server ? targetPlaces !== undefined : own.areKnown;
  const roots = offers?.project_roots ?? [];
  const place = resolvePlace(form, { places, arePlacesKnown, roots, contextFolder: about?.folder ?? '' });
  const {
    agent,
    profile,
    entry: harness,
  } = resolveAgent(form, place.agentFolder, { harnesses, serverDecides, setting });
  const agentChoices = useAgentChoices(agent, profile, at);
  const model = resolveModel(form, agent, profile, agentChoices);

  const refused = refusedChoices(form, offers?.scope ?? {}, agent);
  const dropRefused = useEffectEvent(() => {
    const ids = refused.map((kind) => form[kind]).join(', ');
    change(Object.fromEntries(refused.map((kind) => [kind, ''])));
    showStatus({ text: t('newChat.personaDropped', { agent: newChatAgentLabel(agent), ids }) });
  });
  const isRefused = refused.length > 0;
  useEffect(() => {
    if (isRefused) dropRefused();
  }, [isRefused]);

  return {
    form,
    change,
    harnesses,
    offers,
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
