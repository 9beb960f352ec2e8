import { canonicalNumber, type LosslessValue, type NumberTag, numberText, parseNumber } from '../values';
import { UnsupportedUpdateError } from './UnsupportedUpdateError';

/** DynamoDB's numbers reach from 1e-130 to 1e126; a larger exponent only costs memory. */
const MAX_EXPONENT = 260;

/** A number as a whole number of powers of ten. */
interface Decimal {
  digits: bigint;
  exponent: number;
}

/** The exact sum of two numbers, or their difference, however many digits they have. */
export function addDecimalNumbers(a: LosslessValue, b: LosslessValue, isSubtraction = false): number | NumberTag {
  const first = toDecimal(a);
  const second = toDecimal(b);
  const exponent = Math.min(first.exponent, second.exponent);
  const scale = (decimal: Decimal) => decimal.digits * 10n ** BigInt(decimal.exponent - exponent);
  const digits = isSubtraction ? scale(first) - scale(second) : scale(first) + scale(second);
  return parseNumber(plainText({ digits, exponent }));
}

function toDecimal(value: LosslessValue): Decimal {
  if (numberText(value) === undefined) throw new UnsupportedUpdateError('Arithmetic on a value that is not a number.');
  const [digits = '0', exponent = '0'] = canonicalNumber(value).split('e');
  if (Math.abs(Number(exponent)) > MAX_EXPONENT) {
    throw new UnsupportedUpdateError('Arithmetic on a number outside the supported DynamoDB range.');
  }
  return { digits: BigInt(digits), exponent: Number(exponent) };
}

function plainText({ digits, exponent }: Decimal): string {
  if (exponent >= 0) return `${digits}${'0'.repeat(exponent)}`;
  const sign = digits < 0n ? '-' : '';
  const text = String(digits)
    .replace('-', '')
    .padStart(1 - exponent, '0');
  return `${sign}${text.slice(0, exponent)}.${text.slice(exponent)}`;
}
