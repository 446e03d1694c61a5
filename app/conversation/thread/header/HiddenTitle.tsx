import { useBarsHidden } from '~/shell/bars/bars';

/** Names the page to a screen reader while its bars are hidden, and its title with them. */
export const HiddenTitle = ({ title }: { title: string }) =>
  useBarsHidden() && <h1 className="visually-hidden" aria-label={title} />;
