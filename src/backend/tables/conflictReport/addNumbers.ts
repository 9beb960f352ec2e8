import { canonicalNumber, type LosslessValue } from '../../../shared/values';

/** The exact sum of two DynamoDB numbers, which may have more digits than a double. */
export function addNumbers(a: LosslessValue, b: LosslessValue): LosslessValue {
  const parts = [a, b].map(number => {
    const [digits = '0', exponent = '0'] = canonicalNumber(number).split('e');
    return { digits: BigInt(digits), exponent: Number(exponent) };
  });
  const exponent = Math.min(0, ...parts.map(part => part.exponent));
  const sum = parts.reduce((total, part) => total + part.digits * 10n ** BigInt(part.exponent - exponent), 0n);
  return { $number: exponent === 0 ? String(sum) : `${sum}e${exponent}` };
}
