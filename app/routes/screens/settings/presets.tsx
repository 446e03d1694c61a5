export { PresetsPage as default } from '~/settings/presets/PresetsPage';
