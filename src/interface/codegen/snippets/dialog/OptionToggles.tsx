/*
 * Turns a fixed table of options into switches and shows those that the chosen language lists. It
 * keeps no state: a flip hands the caller a copy of all options with one changed, so the hidden
 * ones are carried along untouched.
 */
import { useId } from 'react';
import { HelperText, SectionLabel, Toggle } from '../../../ui';
import type { CodeGenerationOption, CodeGenerationOptions, CodeTarget } from '../codeTargets';

/**
 * The order here is the order on the screen. `option` is the key into the options and the React
 * key as well, so it may occur only once.
 */
const CODEGEN_OPTIONS: readonly { option: CodeGenerationOption; title: string; hint: string; label: string }[] = [
  {
    option: 'imports',
    title: 'Include necessary imports',
    hint: 'Include relevant import statements',
    label: 'Necessary imports',
  },
  {
    option: 'type_safety',
    title: 'Cast values to correct types',
    hint: 'Parse / unmarshall generic DynamoDB items to the correct types.',
    label: 'Type casting',
  },
  {
    option: 'error_handling',
    title: 'Error handling',
    hint: 'Wrap fetching logic in try/catch blocks ensuring that errors are properly handled',
    label: 'Error handling',
  },
  {
    option: 'example',
    title: 'Include Example',
    hint: 'Add an example invocation of the fetching function',
    label: 'Include Example Invocation',
  },
  {
    option: 'runnable',
    title: 'Runnable script',
    hint: 'Add a top-level main() that parses --limit from the command line and prints the items as JSON (replaces the example invocation)',
    label: 'Runnable script (main)',
  },
  {
    option: 'comments',
    title: 'Include Comments',
    hint: 'Add comments explaining what the code does',
    label: 'Include Comments',
  },
];

interface OptionTogglesProps {
  codeTarget: CodeTarget;
  options: CodeGenerationOptions;
  onChange: (options: CodeGenerationOptions) => void;
}

/** A switch for each part of the code that the language can do with and without. */
export function OptionToggles({ codeTarget, options, onChange }: OptionTogglesProps) {
  // One id serves all sections, because the option is appended to it: the ending "-runnable" ties
  // that section to its own title, even when the component is mounted twice.
  const titleId = useId();
  // A language with an empty list gets an empty array, so nothing is drawn.
  return CODEGEN_OPTIONS.filter(({ option }) => codeTarget.options.includes(option)).map(
    ({ option, title, hint, label }) => (
      <section key={option} aria-labelledby={`${titleId}-${option}`} className="flex flex-col gap-1.5">
        <SectionLabel id={`${titleId}-${option}`}>{title}</SectionLabel>
        <HelperText>{hint}</HelperText>
        <Toggle
          label={label}
          isSelected={options[option]}
          onChange={isOn => onChange({ ...options, [option]: isOn })}
        />
      </section>
    ),
  );
}
