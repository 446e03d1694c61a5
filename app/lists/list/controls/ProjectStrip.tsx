/*
 * Draws a row of keys that narrow a list of threads to one project, beside a key that switches
 * between one row and all projects at once. The caller hands in the rows, the chosen project and
 * the mail counts; a press goes to chooseProject, and the strip keeps no choice of its own. The
 * names come from a tally of the rows, pass through withChosen together with the chosen one, and
 * are then split into groups. Each name gets a key that also carries its waiting approvals and its
 * mail.
 */
import { ChevronDown, ChevronUp } from 'lucide-react';
import type { SessionRow } from '~/core/model/sessionRow';
import { targetsStore } from '~/core/sessions/cachedLists';
import { quietMarks } from '~/core/sessions/holds/holds';
import { groupProjects, projectTallies } from '~/core/sessions/projectLists';
import { projectGroups, projectLabel, projectOf, projectShortName } from '~/core/sessions/projects';
import { useSessionStates } from '~/core/sessions/reads/states';
import { rowStore } from '~/core/sessions/rows/rowStore';
import { useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { classNames } from '~/lib/dom/classNames';
import { liveReaders, storedFlag, useStore } from '~/lib/store';
import { withChosen } from '~/lists/model/menuOptions';
import { chooseProject } from '~/lists/model/threadFilter';
import { MailCount } from '~/sessions/spaces/counts';
import { Key } from '~/shell/ui/Key';
import { Pill } from '~/shell/ui/Pill';
import { ScrollStrip } from '~/shell/ui/tabs/ScrollStrip';

/**
 * Lives outside the component, so the open state outlasts an unmount and is the same wherever the
 * strip is drawn.
 */
const projectStripOpen = storedFlag('mivora.chat.projectStripOpen');
/** A hold that ends can move its project to the front. */
const readers = liveReaders({ projectTallies }, quietMarks);

/** How many of a project's threads wait for the user's answer. */
function ApprovalCount({ project }: { project: string }) {
  const t = useTranslate();
  const states = useSessionStates(false);
  const knownRows = useStore(rowStore);
  // A session counts when its state is 'approval', its row is known and live, and that row belongs
  // to this project. With one live thread here that waits, one that waits but is not live, and one
  // in another state, n is 1. A session without a known row gives undefined and drops out instead
  // of throwing.
  const n = Object.keys(states).filter((session) => {
    const row = states[session] === 'approval' ? knownRows.get(session) : undefined;
    return row?.live && projectOf(row) === project;
  }).length;
  // Zero draws nothing, so a project in which no thread waits has no badge.
  if (!n) return null;
  return (
    <span className="sc sc-approval" role="img" aria-label={t('chats.countApproval', { n })}>
      {n}
    </span>
  );
}

interface ProjectStripProps {
  rows: SessionRow[];
  chosen: string | null;
  /** How much agent mail waits in each project. */
  mail: Record<string, number>;
}

/** The projects of the list of threads, on one row or all at once. */
export function ProjectStrip({ rows, chosen, mail }: ProjectStripProps) {
  const t = useTranslate();
  const open = useStore(projectStripOpen);
  // The groups serve twice: they split the names into blocks, and they go to the label functions.
  // A block with a heading uses the short name, since the heading already tells the group.
  const groups = useStore(targetsStore, projectGroups);
  const tallies = useStore(readers).projectTallies(rows);
  const projects = withChosen(
    tallies.map(({ name }) => name),
    chosen,
  );
  const toggleLabel = t(open ? 'threads.stripCollapse' : 'threads.stripExpand');
  return (
    <div className={classNames('project-strip', open && 'open')}>
      <ScrollStrip chosen={`${chosen} ${tallies.length > 0} ${open}`}>
        <nav id="project-strip" className="pills" aria-label={t('threads.menuProject')}>
          <Pill on={chosen === null} onClick={() => chooseProject(null)}>
            {t('threads.allProjects')}
          </Pill>
          {groupProjects(projects, groups).map(({ group, names }) => (
            <div key={names[0]} className="project-block">
              {group && <span className="project-group">{group}</span>}
              {names.map((name) => (
                <Pill key={name} on={name === chosen} onClick={() => chooseProject(name)}>
                  {(group ? projectShortName : projectLabel)(name, groups, t)}
                  <ApprovalCount project={name} />
                  {own(mail, name) ? <MailCount n={own(mail, name) ?? 0} /> : null}
                </Pill>
              ))}
            </div>
          ))}
        </nav>
      </ScrollStrip>
      <Key
        look="icon"
        title={toggleLabel}
        aria-label={toggleLabel}
        aria-controls="project-strip"
        aria-expanded={open}
        onClick={() => projectStripOpen.set(!open)}
      >
        {open ? <ChevronUp size="1em" aria-hidden /> : <ChevronDown size="1em" aria-hidden />}
      </Key>
    </div>
  );
}
