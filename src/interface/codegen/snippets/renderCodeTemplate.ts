/*
 * Turns the plain texts and values of a request into literals of one language and passes them to
 * that language's template, which puts them in place as they are. Names and values take two
 * routes: pairs of literals for the programming languages, JSON for the shell. The usage lines are
 * handed over as a function, since only the template knows the command that runs its code.
 */
import { localEndpointFromProfileName } from '../../../shared/text/localEndpoint';
import { encodeAttributeValue, isBinaryTag, type LosslessValue } from '../../../shared/values';
import { clientOptionsLiteral } from '../literals/clientOptionsLiteral';
import { commentText } from '../literals/commentText';
import { quoteForTarget, shellSingleQuote } from '../literals/escapeForTarget';
import { attributeValueJson, renderAttributeValueLiteral } from '../literals/renderAttributeValueLiteral';
import { runCommand } from '../literals/runCommand';
import type { CodeGenerationOptions, CodeTarget } from './codeTargets';
import type { SnippetRequest } from './SnippetRequest';
import type { CodeTemplateContext } from './templates/CodeTemplateContext';

const METHOD_NAMES = { query: 'Query', scan: 'Scan' } as const;

/** A program that makes the request. `types` describes the items, when they are to be cast. */
export function renderCodeTemplate(
  codeTarget: CodeTarget,
  request: SnippetRequest,
  { options, types }: { options: CodeGenerationOptions; types: string },
): string {
  const { target, options: offered, template } = codeTarget;
  const quote = (text: string) => quoteForTarget(target, text);
  // Makes an empty text the same as a missing one, so the template leaves that parameter out.
  const quoteIfAny = (text: string | undefined) => (text ? quote(text) : undefined);
  const names = Object.entries(request.expressionAttributeNames ?? {});
  // A profile that stands for a local endpoint becomes undefined, upon which the Bash template
  // writes fixed credentials instead of AWS_PROFILE. `runnable` is checked against the language
  // because the switch stays on when the user moves to one that does not offer it.
  return template({
    method: request.method,
    methodName: METHOD_NAMES[request.method],
    tableName: quote(request.tableName),
    profile: localEndpointFromProfileName(request.profile) ? undefined : quote(request.profile),
    region: quote(request.region),
    endpoint: quoteIfAny(request.endpoint),
    clientOptions: clientOptionsLiteral(request.region, request.endpoint),
    indexName: quoteIfAny(request.indexName),
    keyConditionExpression: quoteIfAny(request.keyConditionExpression),
    filterExpression: quoteIfAny(request.filterExpression),
    expressionAttributeNames: names.map(([placeholder, name]) => [quote(placeholder), quote(name)]),
    ...valueLiterals(codeTarget, request),
    hasBinaryValue: Object.values(request.expressionAttributeValues ?? {}).some(isBinaryTag),
    isDescending: request.isDescending === true,
    types,
    usage: usageOf(request),
    imports: options.imports,
    errorHandling: options.error_handling,
    example: options.example,
    runnable: options.runnable && offered.includes('runnable'),
    comments: options.comments,
  });
}

/**
 * Fills one of two shapes, which is spread into the context: pairs for a program, or two JSON
 * words for Bash with the list of pairs left empty.
 */
function valueLiterals({ target }: CodeTarget, request: SnippetRequest): ValueLiterals {
  const names = request.expressionAttributeNames ?? {};
  const values = Object.entries(request.expressionAttributeValues ?? {});
  if (target !== 'bash') {
    const literalOf = (value: LosslessValue) => renderAttributeValueLiteral(target, value);
    return { expressionAttributeValues: values.map(([key, value]) => [quoteForTarget(target, key), literalOf(value)]) };
  }
  // Adds the DynamoDB type to each value: `:skey` with 7 becomes `{ N: '7' }`. Without names or
  // values the JSON stays undefined and the template drops the flag, since DynamoDB refuses empty
  // maps.
  const encoded = Object.fromEntries(values.map(([placeholder, value]) => [placeholder, encodeAttributeValue(value)]));
  return {
    expressionAttributeValues: [],
    // Each as one word: a shell reads commas between braces as alternatives.
    expressionAttributeNamesJson: Object.keys(names).length > 0 ? shellSingleQuote(JSON.stringify(names)) : undefined,
    expressionAttributeValuesJson: values.length > 0 ? shellSingleQuote(attributeValueJson(encoded)) : undefined,
  };
}

type ValueLiterals = Pick<
  CodeTemplateContext,
  'expressionAttributeValues' | 'expressionAttributeNamesJson' | 'expressionAttributeValuesJson'
>;

/** The lines that tell how to run the program. They are made to be copied into a shell. */
function usageOf({ profile, endpoint }: SnippetRequest): CodeTemplateContext['usage'] {
  return ({ command, kind, skipsConfigFile }) => {
    // Both are needed for the local text: an endpoint together with an ordinary profile still gets
    // the command with that profile.
    if (!endpoint || !localEndpointFromProfileName(profile)) {
      return [
        `Usage: ${runCommand(command, { profileName: profile })}`,
        ...(skipsConfigFile ? ['For a profile of ~/.aws/config, set AWS_SDK_LOAD_CONFIG=1 as well.'] : []),
      ];
    }
    // The endpoint lands in a comment here, not in a literal, so it goes through commentText
    // instead of `quote`.
    return [
      `Usage: ${command}`,
      `This ${kind} targets the local DynamoDB endpoint ${commentText(endpoint)}.`,
      `DynamoDB Local accepts any credentials, e.g. AWS_ACCESS_KEY_ID=pemby AWS_SECRET_ACCESS_KEY=pemby ${command}`,
    ];
  };
}
