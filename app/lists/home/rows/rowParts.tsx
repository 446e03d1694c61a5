import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { threadPath } from '~/core/net/links/threadLinks';
import { useProjectLabel } from '~/core/sessions/projects';
import { formatAgo } from '~/i18n/formatAgo';
import { useTranslate } from '~/i18n/runtime';
import './rowParts.css';

interface Thread {
  session: string;
  title: string;
}

export const titleOf = ({ session, title }: Thread) => title || session.slice(0, 8);

interface ThreadLinkProps {
  thread: Thread;
  className?: string;
  /** In place of the title. */
  children?: ReactNode;
}

export function ThreadLink({ thread, className = 'dash-title', children }: ThreadLinkProps) {
  const title = titleOf(thread);
  return (
    <Link className={className} to={threadPath(thread.session)} state={{ title }}>
      {children || title}
    </Link>
  );
}

/** Names the server of an entry; entries have one only while several are in use. */
export const ServerChip = ({ server }: { server?: { name: string } }) =>
  server && (
    <span className="dash-server" data-testid="row-server">
      {server.name}
    </span>
  );

export function ProjectName({ project }: { project?: string }) {
  const projectLabel = useProjectLabel();
  return project && <span className="dash-project">{projectLabel(project)}</span>;
}

/** How long ago something happened. Both times are the server's. */
export function Age({ at, now }: { at?: number; now: number }) {
  const t = useTranslate();
  return at ? <span className="dash-age">{formatAgo(t, now - at)}</span> : null;
}

/** A coloured dot that says something to a screen reader too. */
export const LabelledDot = ({ className, label }: { className: string; label: string }) => (
  <span className={`dot ${className}`} role="img" aria-label={label} title={label} />
);
