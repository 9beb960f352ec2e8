export { FetchingOptionsPopup } from './FetchingOptionsPopup';
export { type SafetyLimit, StreamSafetyLimits, type StreamSafetyLimitsProps } from './StreamSafetyLimits';
export { useFetchingOptions } from './useFetchingOptions';
