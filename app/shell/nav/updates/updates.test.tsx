/*
 * Takes one update row through a whole course against a fake phone shell: permission missing,
 * started, downloading, failed and tried again. The answer of the install call is set before the
 * click that needs it, while tell sends the states that the phone would report. The steps share
 * one rendered row, so their order matters.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeShell } from '~/core/native/fakeShell';
import { render } from '~/shell/ui/render';

/**
 * Made from local time, as the label is, so the expected text doesn't depend on the time zone.
 */
const offer = { versionCode: 120, built_at: new Date(2026, 2, 5, 9, 7).toISOString() };
const version = 'v2026.3.5 09:07 (120)';
const shell = installFakeShell({ AppUpdate: { status: { state: 'idle', offer }, check: {}, install: {} } });

const { UpdateRow, useAppUpdate } = await import('./UpdateRow');

function Updates() {
  const update = useAppUpdate();
  return update && <UpdateRow app="mivora" record={update} />;
}

const row = page.getByTestId('nav-update');
/**
 * The offer goes with each report, since a row without one renders nothing.
 */
const tell = (status: object) => shell.fire('AppUpdate', 'changed', { offer, ...status });

test('an update is followed from its offer to its end', async () => {
  shell.plugins.AppUpdate = { ...shell.plugins.AppUpdate, check: { state: 'idle', offer } };
  await render(<Updates />);
  shell.plugins.AppUpdate = { ...shell.plugins.AppUpdate, install: { needsPermission: true } };
  await row.click();
  await expect.element(row).toHaveTextContent('Allow Mivora to install apps, then try again');

  shell.plugins.AppUpdate = { ...shell.plugins.AppUpdate, install: {} };
  await row.click();
  await expect.element(row).toHaveTextContent(`Starting the update to ${version}…`);
  await expect.element(row).toBeDisabled();
  // 0.4% rounds to 0%, which still shows, as only an undefined progress hides the number.
  tell({ state: 'downloading', progress: 0.004 });
  await expect.element(row).toHaveTextContent(`Downloading ${version}… 0%`);
  tell({ state: 'downloading' });
  await expect.element(page.getByTestId('progress-bar')).toHaveClass('unknown');

  // In 4012 no word boundary follows 401, so the note isn't taken for a refused device and shows
  // unchanged.
  tell({ state: 'failed', note: 'HTTP 4012: too large' });
  await expect.element(page.getByTestId('nav-update-why')).toHaveTextContent('HTTP 4012: too large');
  tell({ state: 'failed', note: 'the server said HTTP 401' });
  await expect.element(page.getByTestId('nav-update-why')).toHaveTextContent('no longer knows this device');
  await expect.element(row).toBeEnabled();

  shell.plugins.AppUpdate = { ...shell.plugins.AppUpdate, install: { needsPermission: true } };
  // The state is still "failed", but missing permission is tested before the old note.
  await row.click();
  await expect.element(row).toHaveTextContent('Allow Mivora to install apps, then try again');
});
