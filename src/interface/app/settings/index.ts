export { SettingsSection } from './SettingsSection';
export { SettingsSidebar } from './SettingsSidebar';
