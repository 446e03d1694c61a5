import { errorText } from '~/core/net/apiError';
import { translate } from '~/i18n/runtime';
import { type Followed, useFollow } from '~/shell/notices/useFollow';

/**
 * Returns a function that runs what a card of the home page has begun. If that fails once the card has gone, a notice says
 * so by the given name, and leads back to home.
 */
export function useTellFailure(why = errorText) {
  const follow = useFollow();
  return async (name: string, job: (followed: Followed) => Promise<unknown>): Promise<void> => {
    const followed = follow(name);
    try {
      await job(followed);
    } catch (error) {
      followed.tellIfLeft({
        text: translate('common.labelled', { label: name, value: why(error) }),
        failed: true,
        path: '/',
      });
      throw error;
    }
  };
}
