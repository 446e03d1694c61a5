export { SettingsRoute as default } from '~/settings/page/SettingsPage';
