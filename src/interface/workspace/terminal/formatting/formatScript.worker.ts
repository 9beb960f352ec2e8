/*
 * Formats each text it is sent and posts back the result, or undefined when the text has a
 * mistake.
 */
import { formatJavaScript } from './formatJavaScript';

self.onmessage = ({ data }: MessageEvent<string>) => self.postMessage(formatJavaScript(data));
