import * as v from 'valibot';
import { statusOf } from '~/core/model/apiError';
import { get, rawAnswer } from '~/core/net/call';
import { type Answer, phoneBridgesBase } from '~/core/net/request';
import { applyServerMoved } from '~/core/net/routing/moved';
import { serverTimeAt } from '~/core/net/routing/serverClock';
import { serviceServer } from '~/core/net/routing/serviceServers';
import { threadServer } from '~/core/net/routing/threadServers';
import { currentServerBase } from '~/core/servers/serverBase';
import { oncePerMinute } from '~/lib/async/oncePerMinute';
import { flag, list, maybe, unlessFalse } from '~/lib/data/fields';
import { storedByKey } from '~/lib/store';
import { sleep } from '~/lib/time';

const flagWaitMs = 10_000;

/** Features assumed to be on unless the server says otherwise. */
const assumed = ['org', 'music', 'contacts', 'bridges', 'personas'] as const;

/** Features that are on only if the server says so. */
const offered = [
  'quick',
  'read',
  'read_page',
  'stories',
  'signed_in',
  'stt',
  'follow',
  'map',
  'stage',
  'speech_recent',
  'mark_heard_now',
  'mark_heard_ids',
  'mark_unheard_ids',
  'mark_all_heard',
  'mark_thread_unheard',
  'mark_heard_seen',
  'room_delegate',
  'music_sung',
  'speech_music_log',
  'storage',
  'default_agent',
  'music_voted',
  'music_search',
  'music_channel',
  'trakt',
  'watch',
  'quote_part',
  'prompts_view',
  'models_view',
  'models_choose',
  'models_usage',
  'files_browse',
  'photo_edit',
  'device_limits',
  'mute',
  'services',
  'mail',
  'mail_accounts',
  'practice_upload',
  'task_stop',
] as const;

export type FeatureFlag = (typeof assumed)[number] | (typeof offered)[number];

const featureFlags = v.object({
  ...v.entriesFromList(assumed, unlessFalse),
  ...v.entriesFromList(offered, flag),
  agents: maybe(v.boolean()),
  /** The agents that a conversation can be handed to. */
  convert_targets: list(v.string()),
  /** The server may run bridges, whether or not it does. */
  bridges_allowed: flag,
});

/** What a server offers. */
export type FeatureFlags = v.InferOutput<typeof featureFlags>;

const messagingAllowed = v.object({
  personal_use: v.object({ methods: v.object({ 'messaging-bridges': v.literal(true) }) }),
});

/** Normalises a server's raw features response. */
export function normalizeFeatures(answer: Answer): FeatureFlags {
  return v.parse(featureFlags, {
    ...answer,
    convert_targets: answer.convert === true ? answer.convert_targets : [],
    bridges_allowed: v.is(messagingAllowed, answer),
  });
}

const flagsByServer = storedByKey('mivora.features.', v.nullish(featureFlags), undefined);

/** A token that changes whenever any server's flags do. */
export const featuresVersion = flagsByServer.changes;

const assumedFlags: readonly FeatureFlag[] = assumed;

/** Shown in advanced mode, whatever the server says. */
const advancedFlags: readonly FeatureFlag[] = [...assumed, 'map', 'mail', 'mail_accounts'];

/** Whether a part of the app may be shown, by the flags of its server. */
export function isOffered(flag: FeatureFlag, flags: FeatureFlags | null | undefined, advanced: boolean): boolean {
  // Bridges that a server may run, but doesn't, are shown in advanced mode only.
  if (flag === 'bridges') return flags?.bridges === true || (advanced && flags?.bridges_allowed === true);
  if (advanced && advancedFlags.includes(flag)) return true;
  return flags ? flags[flag] : assumedFlags.includes(flag);
}

/** A server's flags: null when it has no such endpoint, undefined until it has been asked. */
export const storedFeatures = (base: string): FeatureFlags | null | undefined => flagsByServer.get(base);
export const storeFeatures = (base: string, flags: FeatureFlags | null) => flagsByServer.set(base, flags);

/** Asks a server what it offers, at most once a minute unless forced. A failure keeps what is known. */
export const refreshFeaturesOf = oncePerMinute(async (base) => {
  try {
    const answer = await get('/features', rawAnswer, { server: base });
    if (await applyServerMoved(base, answer.moved_to)) void refreshFeatures(true);
    storeFeatures(base, normalizeFeatures(answer));
  } catch (error) {
    if (statusOf(error) !== 404) throw error;
    storeFeatures(base, null);
  }
});

/** Asks the current server what it offers. */
export const refreshFeatures = (force = false): Promise<void> => refreshFeaturesOf(currentServerBase(), force);

/** The paths of what may come from another server than the page around it. */
const servicePaths: Partial<Record<FeatureFlag, string>> = {
  music: '/music',
  music_sung: '/music',
  music_voted: '/music',
  music_search: '/music',
  music_channel: '/music',
  map: '/map',
  watch: '/watch',
  trakt: '/watch',
  org: '/org',
  contacts: '/contacts',
  practice_upload: '/practice',
};

/** The server that provides a feature; undefined if that is the one of the page. */
export function featureServer(flag: FeatureFlag): string | undefined {
  const path = servicePaths[flag];
  return path && serviceServer(path);
}

/** Whether a server is known to offer something; one that was never asked is asked now. */
export function serverHasFlag(base: string, flag: FeatureFlag): boolean {
  const flags = storedFeatures(base);
  if (flags === undefined) void refreshFeaturesOf(base);
  return flags?.[flag] === true;
}

/** Whether the server that holds a thread is known to offer something. */
export const threadHasFlag = (session: string, flag: FeatureFlag) =>
  serverHasFlag(threadServer(session) ?? currentServerBase(), flag);

/** Whether a server offers something. One that was never asked has some time to answer. */
export async function waitForFlag(base: string, flag: FeatureFlag): Promise<boolean> {
  if (!storedFeatures(base)) await Promise.race([refreshFeaturesOf(base), sleep(flagWaitMs)]);
  return serverHasFlag(base, flag);
}

/** Whether the server that plays the music stores votes on it. */
export const hasMusicVoted = () => waitForFlag(serviceServer('/music'), 'music_voted');

const stamped = /^\/session\/(mute|archive|pin|mark|quiet|remind|tags|priority|issue|read)$/;

/**
 * Adds a timestamp to a thread change if the server supports it, so that the newest change wins instead of the last to
 * arrive.
 */
export function stampChangedAt(method: string, path: string, body: unknown, server: string): unknown {
  if (method !== 'POST' || !stamped.test(path)) return body;
  if (typeof body !== 'object' || body === null || Array.isArray(body) || 'changed_at' in body) return body;
  // Marking a thread as read is not a change; setting its read receipt mode is.
  if (path === '/session/read' && !('mode' in body)) return body;
  const base = server === phoneBridgesBase ? currentServerBase() : server;
  return serverHasFlag(base, 'mute') ? { ...body, changed_at: Math.floor(serverTimeAt(base) / 1_000) } : body;
}
