import { isRecord } from '../../../shared/values/isRecord';
import { isNumberTag, isNumberWrapper } from '../../../shared/values/tags';

/**
 * Lets a script calculate with exact numbers, which are objects: otherwise "total + 1" would be "[object Object]1", and
 * stored so. Changes the value itself and gives it back.
 */
export function makeNumbersCount<Value>(value: Value): Value {
  const text = isNumberWrapper(value) ? value.value : isNumberTag(value) ? value.$number : undefined;
  if (text !== undefined) {
    const toPrimitive = (hint: string) => (hint === 'string' ? text : Number(text));
    Object.defineProperty(value, Symbol.toPrimitive, { value: toPrimitive, configurable: true });
  } else if (Array.isArray(value)) {
    value.forEach(makeNumbersCount);
  } else if (isRecord(value) && !ArrayBuffer.isView(value)) {
    Object.values(value).forEach(makeNumbersCount);
  }
  return value;
}
