import type { LanguageName, TargetLanguage } from 'quicktype-core';
import { getTargetLanguage } from 'quicktype-core/dist/esm/Run.js';
import { CSharpLanguage } from './csharpLanguage';
import { GoLanguage } from './goLanguage';

/** What code around the types refers to. A type that is called the same would take its place. */
const NAMES_IN_USE: Partial<Record<LanguageName, readonly string[]>> = {
  typescript: [
    ...['Buffer', 'DynamoDB', 'DynamoDBClient', 'Error', 'JSON', 'Number', 'Promise'],
    ...['QueryCommand', 'QueryCommandInput', 'QueryCommandOutput'],
    ...['ScanCommand', 'ScanCommandInput', 'ScanCommandOutput'],
  ],
  python: ['ClientError'],
  rust: ['AttributeValue', 'BehaviorVersion', 'Blob', 'Client', 'QueryError', 'Region', 'ScanError', 'SdkError'],
  csharp: [
    ...['Amazon', 'AmazonDynamoDBClient', 'AmazonDynamoDBConfig', 'AmazonDynamoDBException', 'AttributeValue'],
    ...['Client', 'Convert', 'Dictionary', 'Document', 'DynamoDbQuery', 'DynamoDbScan', 'Formatting'],
    ...['JsonConvert', 'JsonProperty', 'List', 'MemoryStream', 'NullValueHandling', 'RegionEndpoint'],
    ...['QueryRequest', 'QueryResponse', 'ScanRequest', 'ScanResponse', 'TableName', 'Task'],
  ],
};

interface NamingRenderer {
  forbiddenNamesForGlobalNamespace(): readonly string[];
}

/** The library's writer for the language, with names that fit into the program's own code. */
export function targetLanguage(name: LanguageName): TargetLanguage {
  const language = languageNamed(name);
  const names = NAMES_IN_USE[name] ?? [];
  // The library has no other way to add names, short of two classes for every language.
  const { makeRenderer } = language as unknown as { makeRenderer: (...input: unknown[]) => NamingRenderer };
  return Object.assign(Object.create(language), {
    makeRenderer(...input: unknown[]) {
      const renderer = makeRenderer.apply(language, input);
      const ownNames = renderer.forbiddenNamesForGlobalNamespace();
      renderer.forbiddenNamesForGlobalNamespace = () => [...ownNames, ...names];
      return renderer;
    },
  });
}

function languageNamed(name: LanguageName): TargetLanguage {
  if (name === 'go') return new GoLanguage();
  return name === 'csharp' ? new CSharpLanguage() : getTargetLanguage(name);
}
