import { useLocation, useNavigate } from 'react-router';
import * as v from 'valibot';
import { threadInPath } from '~/core/net/links/threadLinks';
import { addressPart } from '~/lib/text';

import { historyIndex } from '~/shell/nav/back/goBack';
import { type Section, sectionPaths } from '~/shell/nav/sections';

const fromHomeState = v.object({ fromHome: v.literal(true) });

export interface SectionNavigation {
  /** Opens a section. What it shows first, such as a tab, goes along as the page's state. */
  toSection: (section: Section, shown?: { tab: string } | { kind: string }) => void;
  toProject: (name: string) => void;
}

/**
 * Navigation from the menu. Moving between sections does not pile up history: only leaving home adds an entry, and
 * going home pops it. Leaving a page `inside` a section adds an entry, so that the user can return to it.
 */
export function useSectionNavigation(
  current: Section | undefined,
  inside: boolean,
  leave: () => void,
): SectionNavigation {
  const navigate = useNavigate();
  const { pathname, state } = useLocation();
  const isHome = current === 'home' && !inside;

  function goTo(section: Section, extra?: object) {
    leave();
    if (inside) return void navigate(sectionPaths[section], { state: extra });
    const fromHome = v.is(fromHomeState, state) && historyIndex() > 0;
    if (section === 'home') return void (fromHome ? navigate(-1) : navigate('/', { replace: true }));
    navigate(sectionPaths[section], { state: { fromHome: isHome || fromHome, ...extra }, replace: !isHome });
  }

  return {
    toSection: (section, shown) => (section === current && !inside && !shown ? leave() : goTo(section, shown)),
    toProject(name) {
      leave();
      const thread = threadInPath(pathname);
      const moveFrom = thread?.rest === '' ? { moveFrom: thread.session } : undefined;
      navigate(`/project?name=${addressPart(name)}`, { state: moveFrom });
    },
  };
}
