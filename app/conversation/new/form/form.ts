import type { NewSessionSettings } from '~/core/api/conversations/sessionSettings';
import type { HarnessEntry } from '~/core/api/settings/harnesses';
import type { Preset } from '~/core/api/settings/presets';
import type { NewChatForm, NewChatOptions } from '~/core/model/newChatChoices';
import { agentForFolder, harnessEntry, newChatAgents, pickUsableAgent } from '~/core/sessions/newChat';
import { type ChosenPlace, emptyPlaceForm, placeOptions } from './place';

export const initialForm = ({ cwd, agent, tags }: { cwd: string; agent: string; tags: string[] }): NewChatForm => ({
  ...emptyPlaceForm,
  folder: cwd || undefined,
  ownAgent: agent,
  login: { agent: '', profile: '' },
  model: { key: '', id: '' },
  plan: false,
  level: '',
  persona: '',
  role: '',
  preset: '',
  tags,
});

export const loginKey = (agent: string, profile: string) => (profile ? `${agent}:${profile}` : agent);

interface AgentOffers {
  harnesses: HarnessEntry[];
  /** The server chooses the agent unless the user does. */
  serverDecides: boolean;
  setting?: Parameters<typeof agentForFolder>[0];
}

/** The agent and login that count: the user's own, else the server's default for the folder, else a usable one. */
export function resolveAgent(form: NewChatForm, folder: string, { harnesses, serverDecides, setting }: AgentOffers) {
  const configured = setting ? agentForFolder(setting, folder) : '';
  const serverDefault = newChatAgents.includes(configured) ? configured : 'claude';
  const agent = form.ownAgent || (serverDecides ? serverDefault : pickUsableAgent(harnesses, 'claude'));
  const profile = form.login.agent === agent ? form.login.profile : '';
  /** The server hasn't said yet which one it is. */
  const isGuess = !form.ownAgent && (serverDecides ? !setting : !harnesses.length);
  return { agent, profile, isGuess, entry: harnessEntry(harnesses, agent, profile) };
}

/** The agents to choose from: those that may be installed, and the current one. */
export const offeredAgents = (harnesses: HarnessEntry[], current: string, offersQuick: boolean) =>
  newChatAgents.filter((agent) => {
    if (agent === current) return true;
    return agent === 'quick' ? offersQuick : harnessEntry(harnesses, agent)?.present !== false;
  });

/** The model and plan mode that count, and whether the agent lets the user choose them. */
export function resolveModel(form: NewChatForm, agent: string, profile: string, settings?: NewSessionSettings) {
  const isClaude = agent === 'claude';
  const isListed = isClaude || Boolean(settings?.models.length);
  const canModel = settings?.can?.model ?? isListed;
  const canPlan = settings?.can?.plan ?? isClaude;
  const model = canModel && form.model.key === loginKey(agent, profile) ? form.model.id : '';
  return { model, plan: canPlan && form.plan, offersModel: canModel && isListed, offersPlan: canPlan };
}

/** What picking a preset changes. Picking the chosen one again only unchooses it. */
export function presetChange(form: NewChatForm, currentAgent: string, preset: Preset): Partial<NewChatForm> {
  if (preset.name === form.preset) return { preset: '' };
  const { name, profile, model, plan, persona, role } = preset;
  const ownAgent = newChatAgents.includes(preset.agent) ? preset.agent : form.ownAgent;
  const agent = ownAgent || currentAgent;
  const key = loginKey(agent, profile);
  return { preset: name, ownAgent, login: { agent, profile }, model: { key, id: model }, plan, persona, role };
}

interface Resolved {
  place: ChosenPlace;
  agent: string;
  profile: string;
  model: string;
  plan: boolean;
  serverDecides: boolean;
}

/** The options that a chat would be started with now, or the reason why it can't be. */
export function newChatOptions(form: NewChatForm, { place, agent, profile, model, plan, serverDecides }: Resolved) {
  if (place.problem) return { problem: place.problem };
  const namesAgent = form.ownAgent || !serverDecides || profile || model;
  const options: NewChatOptions = {
    ...placeOptions(place, form.preset),
    agent: namesAgent ? agent : undefined,
    profile: profile || undefined,
    model: model || undefined,
    plan: plan || undefined,
    level: form.level || undefined,
    persona: form.persona || undefined,
    role: form.role || undefined,
  };
  return { options };
}
