/*
 * Lists the languages that code can be generated for and what each one offers. An entry ties a
 * template to its file extension, its editor language, the options it supports and, where items
 * can be typed, a generator of types. Option lists are built from two shared ones, so a change to
 * either reaches every target that uses it.
 */
import type { LosslessValue } from '../../../shared/values';
import type { TargetId } from '../literals/escapeForTarget';
import { csharpTypes, goTypes, pythonTypes, rustTypes, typeScriptTypes } from '../types/presets';
import { bash } from './templates/bash';
import type { CodeTemplate } from './templates/CodeTemplateContext';
import { csharp } from './templates/csharp';
import { goV1 } from './templates/goV1';
import { goV2 } from './templates/goV2';
import { javascript } from './templates/javascript';
import { python } from './templates/python';
import { rust } from './templates/rust';
import { typescript } from './templates/typescript';
import { typescriptV3 } from './templates/typescriptV3';

/**
 * A full set of switches, whatever the target; which of them a target offers is told by its own
 * options list.
 */
export interface CodeGenerationOptions {
  imports: boolean;
  /** Gives the items types that are made from those the tab has loaded. */
  type_safety: boolean;
  error_handling: boolean;
  example: boolean;
  runnable: boolean;
  comments: boolean;
}

export type CodeGenerationOption = keyof CodeGenerationOptions;

/** Writes types that fit all the items. */
export type TypesGenerator = (items: readonly LosslessValue[]) => Promise<string>;

/** A language, together with the AWS library that its code uses. */
export interface CodeTarget {
  name: string;
  /**
   * Not unique: Javascript and Typescript both have 'js' and differ in extension and template. The
   * name is what differs in every entry.
   */
  target: TargetId;
  /** Of its files, without the dot. */
  extension: string;
  editorLanguage: string;
  /**
   * In the list below, type_safety is offered exactly where a typesGenerator is given. Keep the
   * two together when adding a target.
   */
  options: readonly CodeGenerationOption[];
  typesGenerator?: TypesGenerator;
  template: CodeTemplate;
}

/**
 * Holds for all targets, so type_safety is true here even though Javascript and Bash do not offer
 * it.
 */
export const DEFAULT_OPTIONS: CodeGenerationOptions = {
  imports: true,
  type_safety: true,
  error_handling: true,
  example: false,
  comments: true,
  runnable: false,
};

/**
 * Leaves out runnable, which only the Javascript and the two Typescript entries add for
 * themselves. Bash uses neither list and offers no options.
 */
const COMMON: readonly CodeGenerationOption[] = ['imports', 'error_handling', 'example', 'comments'];
const TYPED: readonly CodeGenerationOption[] = [...COMMON, 'type_safety'];

/** In the order of the menu; the first one is chosen at the start. */
export const CODE_TEMPLATES: readonly [CodeTarget, ...CodeTarget[]] = [
  {
    name: 'Javascript',
    target: 'js',
    extension: 'js',
    editorLanguage: 'javascript',
    options: [...COMMON, 'runnable'],
    template: javascript,
  },
  {
    name: 'Typescript',
    target: 'js',
    extension: 'ts',
    editorLanguage: 'typescript',
    options: [...TYPED, 'runnable'],
    typesGenerator: typeScriptTypes,
    template: typescript,
  },
  {
    name: 'Typescript (AWS SDK v3)',
    target: 'ts-v3',
    extension: 'ts',
    editorLanguage: 'typescript',
    options: [...TYPED, 'runnable'],
    typesGenerator: typeScriptTypes,
    template: typescriptV3,
  },
  {
    name: 'Python',
    target: 'python',
    extension: 'py',
    editorLanguage: 'python',
    options: TYPED,
    typesGenerator: pythonTypes,
    template: python,
  },
  {
    name: 'Golang (AWS-SDK v2)',
    target: 'go-v2',
    extension: 'go',
    editorLanguage: 'go',
    options: TYPED,
    typesGenerator: goTypes,
    template: goV2,
  },
  {
    name: 'Golang',
    target: 'go-v1',
    extension: 'go',
    editorLanguage: 'go',
    options: TYPED,
    typesGenerator: goTypes,
    template: goV1,
  },
  {
    name: 'Rust',
    target: 'rust',
    extension: 'rs',
    editorLanguage: 'rust',
    options: TYPED,
    typesGenerator: rustTypes,
    template: rust,
  },
  {
    name: 'C# (.NET AWS SDK v3)',
    target: 'csharp',
    extension: 'cs',
    editorLanguage: 'csharp',
    options: TYPED,
    typesGenerator: csharpTypes,
    template: csharp,
  },
  { name: 'Bash (CLI)', target: 'bash', extension: 'sh', editorLanguage: 'shell', options: [], template: bash },
];
