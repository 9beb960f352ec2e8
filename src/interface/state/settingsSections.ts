/** The pages of the settings, in the order of their list. */
export const SETTINGS_SECTIONS = ['General', 'AI', 'Offline Settings', 'Fetching Settings'] as const;

export type SettingsSection = (typeof SETTINGS_SECTIONS)[number];
