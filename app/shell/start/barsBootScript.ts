// This file is read by the build, which puts the script into the page: keep it free of imports.

/** In the phone shell: sets the system bars' heights as CSS variables, and reports the colour scheme. */
export const barsBootScript = `try {
  const shell = window.MivoraBars;
  if (shell) {
    const heights = String(shell.insets()).split(',');
    if (heights.length === 2) {
      document.documentElement.style.setProperty('--bar-top', heights[0].trim() + 'px');
      document.documentElement.style.setProperty('--bar-bottom', heights[1].trim() + 'px');
    }
    const scheme = matchMedia('(prefers-color-scheme: light)');
    scheme.addEventListener('change', () => shell.light(scheme.matches));
    shell.light(scheme.matches);
  }
} catch {}`;
