import { beginChange } from '~/lib/async/lateFailure';

/**
 * For the player of a server, whose errors show in any of its bars and sheets. A change that fails on a page without one
 * is told in a notice.
 */
export function errorPlaces() {
  let shown = 0;
  return {
    /** Call it while an error would show. Returns a function for when it no longer does. */
    show(): () => void {
      shown += 1;
      return () => {
        shown -= 1;
      };
    },
    /** Call it when the user changes something. Pass a failure to what it returns. */
    begin: (tried: string) => beginChange(() => shown > 0, tried),
  };
}
