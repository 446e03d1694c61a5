import { agentLabel } from '~/core/sessions/harnesses';
import { useOverrides } from '~/core/sessions/overrides';
import { projectLabel } from '~/core/sessions/projects';
import { quotaPauseText } from '~/core/sessions/quotaPause';
import { harnessOf, isRoom, rowNetworkName } from '~/core/sessions/rowKinds';
import type { MovePending, SessionRow } from '~/core/sessions/sessionRow';
import { type Translate, useTranslate } from '~/i18n/runtime';

/** Where a move goes: its project, else its folder. */
const moveLabel = ({ project, cwd }: Pick<MovePending, 'project' | 'cwd'>, t: Translate) =>
  projectLabel(project || cwd || '', undefined, t);

/** What a thread waits for, or what went wrong with it. */
function HoldUp({ row: { quota, move_pending: pending, move_failed: failed } }: { row: SessionRow }) {
  const t = useTranslate();
  if (quota) return <span className="row-warning">{quotaPauseText(t, quota)}</span>;
  if (pending) {
    return (
      <span className="row-warning" title={pending.why_waiting ?? undefined}>
        {t('threads.moveWaiting', { project: moveLabel(pending, t) })}
      </span>
    );
  }
  if (!failed) return null;
  return (
    <span className="failed" title={failed.error ?? undefined}>
      {t('threads.moveFailed', { project: moveLabel(failed, t) })}
    </span>
  );
}

interface RowDetailsProps {
  row: SessionRow;
  /** All the rooms that the row stands for. */
  rooms: SessionRow[];
  hideProject: boolean;
}

/** A row's second line: where the conversation lives and how it is filed. */
export function RowDetails({ row, rooms, hideProject }: RowDetailsProps) {
  const t = useTranslate();
  const project = useOverrides().effectiveProject(row.session, row.project);
  const services = isRoom(row) ? [...new Set(rooms.map(rowNetworkName))] : [agentLabel(harnessOf(row))];
  return (
    <span className="row-details">
      {services.map((service) => (
        <span key={service} className="row-service">
          {service}
        </span>
      ))}
      {row.server?.name && <span data-testid="row-server">{row.server.name}</span>}
      {row.frozen?.host && <span data-testid="row-frozen">{t('thread.frozen.badge', { host: row.frozen.host })}</span>}
      {project && !hideProject && <span>{projectLabel(project, undefined, t)}</span>}
      {[...new Set(row.tags)].map((tag) => (
        <span key={tag}>{`#${tag}`}</span>
      ))}
      <HoldUp row={row} />
    </span>
  );
}
