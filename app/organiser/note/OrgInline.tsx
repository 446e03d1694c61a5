import { type ReactNode, useContext, useRef } from 'react';
import { Link } from 'react-router';
import { DocServerContext } from '~/conversation/text/contexts';
import { OutsideLink } from '~/conversation/text/OutsideLink';
import { toServer } from '~/core/api/call';
import { searchOrg } from '~/core/api/organiser/org';
import { noteHref } from '~/core/org/orgLinks';
import { orgInlinePattern } from '~/core/org/orgText';
import { useLoad } from '~/lib/async/useLoad';
import { useNearView } from '~/shell/controls/avatar/useNearView';

const emphasisTags: Record<string, 'strong' | 'em'> = { '*': 'strong', '/': 'em' };

/** A link to another note. It stays plain text unless the server finds a note with that id or title. */
function NoteLink({ id, label }: { id: string; label: string }) {
  const text = useRef<HTMLSpanElement>(null);
  const server = useContext(DocServerContext);
  // Each link costs a search, and an index note may hold hundreds.
  const near = useNearView(text);
  const search = useLoad(near ? [label] : null, (signal) =>
    searchOrg(label, { all: true, signal, ...toServer(server) }),
  );
  const found = search.data?.items ?? [];
  const note = found.find((item) => item.id === id) ?? found.find(({ title }) => title === label);
  if (!note) return <span ref={text}>{label}</span>;
  return (
    <Link className="msg-link" to={noteHref(note.path, note.at, server)}>
      {label}
    </Link>
  );
}

function Markup({ groups = {} }: { groups?: Record<string, string | undefined> }) {
  const { target, label, marker = '', run } = groups;
  if (target === undefined) {
    const Tag = emphasisTags[marker] ?? 'code';
    return <Tag>{run}</Tag>;
  }
  if (/^https?:\/\//i.test(target)) return <OutsideLink to={target}>{label || target}</OutsideLink>;
  const id = /^id:(.+)/.exec(target)?.[1];
  return id ? <NoteLink id={id} label={label || id} /> : label || target;
}

/** A line of Org text with its links and emphasis. */
export function OrgInline({ text }: { text: string }) {
  const pieces: ReactNode[] = [];
  let end = 0;
  for (const match of text.matchAll(orgInlinePattern)) {
    pieces.push(text.slice(end, match.index), <Markup key={match.index} groups={match.groups} />);
    end = match.index + match[0].length;
  }
  return [...pieces, text.slice(end)];
}
