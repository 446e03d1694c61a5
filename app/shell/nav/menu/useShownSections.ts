import { useFeature, useMailEnabled, useMapEnabled } from '~/core/net/features/featureHooks';
import { hasScreen } from '~/shell/nav/hasScreen';
import { useMenuOrder } from '~/shell/nav/menuOrder';
import { type Section, sectionPaths } from '~/shell/nav/sections';

const shownOnlyWhenCurrent: readonly (Section | undefined)[] = ['threads', 'messages', 'search'];

/** The sections that the menu lists, in the user's order: those that the servers offer, and the one shown now. */
export function useShownSections(current?: Section): Section[] {
  const order = useMenuOrder();
  const offered = {
    home: true,
    chats: true,
    people: useFeature('contacts'),
    mail: useMailEnabled(),
    map: useMapEnabled(),
    media: useFeature('music'),
    organiser: useFeature('org'),
  };
  const guest = current && shownOnlyWhenCurrent.includes(current) ? [current] : [];
  return order
    .filter((section) => (offered[section] || section === current) && hasScreen(sectionPaths[section]))
    .flatMap((section): Section[] => (section === 'chats' ? [section, ...guest] : [section]));
}
