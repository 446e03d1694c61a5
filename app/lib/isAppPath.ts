/**
 * Whether a text from outside names a place in the app. A browser reads "//host" and "/\host" as another site, and
 * skips tabs and line breaks while it does.
 */
export const isAppPath = (text: string) => /^\/(?![\t\n\r]*[/\\])/.test(text);
