/*
 * Draws a list's servers as pills to filter by, and, for lists without such a strip, as lines of
 * text about what is missing. Both get their wording from the same hook, which combines a server's
 * noted status with its entry among the missing parts. The status also decides what a press on a
 * pill does: filter the list, or go to the pairing page. The choice itself is held by the caller,
 * which passes it in and hears of changes through a callback.
 */
import { type LucideIcon, MessageCircle, Server, Smartphone } from 'lucide-react';
import { useNavigate } from 'react-router';
import { withQuery } from '~/core/net/call';
import { useFeatures } from '~/core/net/features/featureHooks';
import type { FeatureFlags } from '~/core/net/features/features';
import { phoneBridgesBase } from '~/core/net/request';
import { isSameServer, serverKeyAt } from '~/core/net/routing/byServer';
import { useServerStatus } from '~/core/net/routing/serverStatus';
import type { ServerInUse } from '~/core/servers/pairings';
import type { MissingServer as Missing } from '~/core/sessions/reads/serverParts';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useSettled } from '~/lib/clock';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { Pill } from '~/shell/ui/Pill';
import { ScrollStrip } from '~/shell/ui/tabs/ScrollStrip';
import { useOrderedServers } from './order';
import { hasAnswered, whyMissing } from './whyMissing';
import './servers.css';

type ServerKind = 'phone' | 'chats' | 'agents';

/** What a server is for: the phone's own chats, chats with people, or (by default) agents. */
function serverKind(base: string, flags?: Pick<FeatureFlags, 'agents'> | null): ServerKind {
  if (base === phoneBridgesBase) return 'phone';
  // Only an explicit `false` makes a chat server. Flags that are null or lack `agents` give
  // `agents`.
  return flags?.agents === false ? 'chats' : 'agents';
}

/** `serverKind` as a hook, which also requests the server's features. */
export const useServerKind = ({ base }: Pick<ServerInUse, 'base'>): ServerKind =>
  serverKind(base, useFeatures(base === phoneBridgesBase ? null : base));

const serverKindTitles: Record<ServerKind, TextKey> = {
  phone: 'threads.serverKindPhone',
  chats: 'threads.serverKindChats',
  agents: 'threads.serverKindAgents',
};

const icons: Record<ServerKind, LucideIcon> = { phone: Smartphone, chats: MessageCircle, agents: Server };

export function ServerKindIcon({ kind }: { kind: ServerKind }) {
  const Icon = icons[kind];
  return <Icon className="ico server-kind" data-kind={kind} aria-hidden="true" />;
}

interface ServerPillProps {
  server: ServerInUse;
  missing?: Missing[];
  on: boolean;
  onChoose: (base: string) => void;
}

/**
 * Both pairing marks read the same to the user, though they stay distinct as class names on the
 * pill.
 */
const markTexts = {
  unpaired: 'threads.serverNeedsPairing',
  closed: 'threads.serverNeedsPairing',
  offline: 'threads.serverOffline',
} as const;

/** Most servers answer sooner, and a pill that grows for a moment would move the next ones. */
const slowMs = 1_500;

/** A server's name, with the reason why its things may be missing. */
function useServerText({ base, name }: ServerInUse, mark: keyof typeof markTexts | null, missing: Missing[] = []) {
  const t = useTranslate();
  const part = missing.find((server) => server.base === base);
  const isAwaited = part?.isAwaited === true;
  // Called before the early return below, because hooks must run in the same order on every
  // render.
  const isSlow = useSettled(isAwaited, slowMs, false);
  // A mark wins over a missing part. Without a mark, an error that the server itself answered with
  // shows at once, a part still awaited shows only once it is slow, and any other missing part
  // leaves the plain name.
  if (mark) return t(markTexts[mark], { server: name });
  return part && (hasAnswered(part.error) || (isAwaited && isSlow)) ? whyMissing(t, part) : name;
}

function ServerPill({ server, missing, on, onChoose }: ServerPillProps) {
  const t = useTranslate();
  const navigate = useNavigate();
  const { base } = server;
  const kind = useServerKind(server);
  const lastMark = useServerStatus(base);
  // A status noted for the phone's base is ignored, so its pill shows no mark and a press on it
  // filters.
  const mark = base === phoneBridgesBase ? null : lastMark;
  const text = useServerText(server, mark, missing);

  // `unpaired` and `closed` lead to pairing, while an offline server can still be chosen. For a
  // server that isn't the current one, `add` is 1.
  const choose = () =>
    mark && mark !== 'offline'
      ? navigate(withQuery('/pairing', { server: base, add: !server.current && 1 }))
      : onChoose(base);
  return (
    <button
      type="button"
      className={['pill note-view', on && 'on', 'server-pill', mark].filter(Boolean).join(' ')}
      data-kind={kind}
      title={t(serverKindTitles[kind])}
      aria-pressed={on}
      onClick={choose}
    >
      <ServerKindIcon kind={kind} />
      {text}
    </button>
  );
}

function MissingServer({ server, missing }: { server: ServerInUse; missing: Missing[] }) {
  const mark = useServerStatus(server.base);
  const text = useServerText(server, mark, missing);
  // The text doubles as the order key. When it equals the bare name there is nothing to tell, so
  // no line is drawn.
  return <SortedKeys order={text}>{text !== server.name && <p className="hint missing-server">{text}</p>}</SortedKeys>;
}

/** Names the servers whose things are missing, for lists that have no strip. */
export const MissingServers = ({ servers, missing }: { servers: ServerInUse[]; missing: Missing[] }) => (
  <div role="status">
    {servers.length > 1 &&
      servers.map((server) => <MissingServer key={serverKeyAt(server.base)} server={server} missing={missing} />)}
  </div>
);

interface ServerStripProps {
  servers: ServerInUse[];
  /** Those whose part of the list is missing. */
  missing?: Missing[];
  /** The chosen server; null for all. */
  on: string | null;
  onChoose: (base: string | null) => void;
  /** Whether all of them can be chosen together. */
  all?: boolean;
}

/** Filters a list from several servers down to one of them. */
export function ServerStrip({ servers, missing, on, onChoose, all = true }: ServerStripProps) {
  const t = useTranslate();
  const ordered = useOrderedServers(servers);
  // With fewer than two servers there is nothing to filter. The check comes after the hooks so
  // that their order holds when the number of servers changes.
  if (servers.length < 2) return null;
  return (
    <ScrollStrip chosen={on} className="note-views server-strip" testId="server-strip">
      <nav className="pills" aria-label={t('threads.menuServer')}>
        {all && (
          <Pill on={on === null} onClick={() => onChoose(null)}>
            {t('threads.allServers')}
          </Pill>
        )}
        {ordered.map((server) => (
          <ServerPill
            key={serverKeyAt(server.base)}
            server={server}
            missing={missing}
            on={on !== null && isSameServer(on, server.base)}
            onChoose={onChoose}
          />
        ))}
      </nav>
    </ScrollStrip>
  );
}
