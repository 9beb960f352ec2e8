import type { LosslessValue } from '../../../shared/values';
import { generateTypes } from './generateTypes';

export function typeScriptTypes(items: readonly LosslessValue[]): Promise<string> {
  return generateTypes(items, 'typescript', { 'just-types': true });
}

export async function goTypes(items: readonly LosslessValue[]): Promise<string> {
  const text = await generateTypes(items, 'go', { 'just-types': true });
  // Such a value can be nil by itself. The blank keeps the columns in line.
  return text.replace(/\*interface\{\}( *)/g, 'interface{}$1 ');
}

/** With functions that turn plain dictionaries into the classes and back. */
export function pythonTypes(items: readonly LosslessValue[]): Promise<string> {
  return generateTypes(items, 'python');
}

/** To stand anywhere in a file: what they derive is named in full. */
export async function rustTypes(items: readonly LosslessValue[]): Promise<string> {
  const text = await generateTypes(items, 'rust', {
    density: 'dense',
    visibility: 'public',
    'leading-comments': false,
  });
  return text
    .replace(/^use serde::.*\n+/m, '')
    .replace(/^#\[derive\(.*$/gm, '#[derive(Debug, Clone, serde::Serialize, serde::Deserialize)]')
    .replace(/^( +pub )(await|gen|try):/gm, '$1r#$2:');
}

/** Classes for Newtonsoft.Json in a namespace of their own, without the directives that stand above it. */
export async function csharpTypes(items: readonly LosslessValue[]): Promise<string> {
  const text = await generateTypes(items, 'csharp', {
    framework: 'NewtonSoft',
    features: 'attributes-only',
    namespace: 'SorvantaGenerated',
    'array-type': 'list',
    // Every project can compile it.
    'csharp-version': '6',
  });
  return text.replace(/^ *using [^;]+; *\n/gm, '').replace(/\{\n(?: *\n)+/g, '{\n');
}
