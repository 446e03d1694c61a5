/*
 * Checks that a component taken after loading renders without suspending, while one taken before
 * still arrives.
 */
import { Suspense } from 'react';
import { expect, test } from 'vitest';
import { render } from '~/lib/testing/render';
import { lazyModule } from './lazyModule';

const shown = () => document.body.textContent.replaceAll(/\s/g, '');

test('a loaded module renders synchronously', async () => {
  const { load, component } = lazyModule(async () => () => <p>Here</p>);
  const Awaited = component();
  await load();
  const Loaded = component();
  await render(
    <Suspense>
      <Loaded />
    </Suspense>,
  );
  expect(shown()).toBe('Here');
  await render(
    <Suspense>
      <Awaited />
    </Suspense>,
  );
  // The first render's text is still in the body, so the second one doubles it.
  await expect.poll(shown).toBe('HereHere');
});
