/**
 * Badges take every tone, callouts all but `neutral` and `accent`.
 */
export type Tone = 'neutral' | 'info' | 'accent' | 'success' | 'warning' | 'danger';
