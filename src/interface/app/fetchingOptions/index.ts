export { FetchingOptionsPopup, type FetchingOptionsPopupProps } from './FetchingOptionsPopup';
export { type SafetyLimit, StreamSafetyLimits, type StreamSafetyLimitsProps } from './StreamSafetyLimits';
