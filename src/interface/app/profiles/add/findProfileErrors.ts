import { formValidator } from '../../../ui/forms/formValidator';
import { type ProfileFormData, type ProfileKind, profileForms } from './profileForms';

/** What has to change in the form before the profile can be written, by the names of the fields. */
export type ProfileFormErrors = ReadonlyMap<string, string>;

/** `takenNames` are those of the profiles that the AWS files have already. */
export function findProfileErrors(
  kind: ProfileKind,
  data: ProfileFormData,
  takenNames: readonly string[],
): ProfileFormErrors {
  const values = Object.entries(data).map(([field, value]) => [field, value?.trim() || undefined] as const);
  const { errors } = formValidator.validateFormData(Object.fromEntries(values), profileForms[kind]);
  return new Map([
    ...errors.map(({ property = '', message = '' }) => [property.slice(1), message] as const),
    // A line break would begin a setting of its own.
    ...values.flatMap(([field, value = '']) => (/\p{Cc}/u.test(value) ? [[field, ONE_LINE] as const] : [])),
    ...nameErrors(data.profileName?.trim(), takenNames),
  ]);
}

export const ONE_LINE = 'This has to be a single line';

function nameErrors(name: string | undefined, takenNames: readonly string[]): [field: string, message: string][] {
  if (!name) return [];
  if (/[[\]\p{Cc}]/u.test(name)) return [['profileName', 'A name cannot hold brackets or control characters']];
  if (takenNames.includes(name)) return [['profileName', `A profile named ${name} already exists`]];
  return name.length < 2 ? [['profileName', 'Enter at least 2 characters']] : [];
}
