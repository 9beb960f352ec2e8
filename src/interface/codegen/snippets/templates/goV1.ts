/*
 * Fills the shared Go program with the lines for the first version of the library: its imports and
 * a function that opens a session, sends the request and returns the output or the decoded items.
 * The conditions in the import list have to follow those in the generated code, so a change to one
 * calls for a look at the other.
 */
import type { CodeTemplate, CodeTemplateContext } from './CodeTemplateContext';
import { goProgram, requestFields, returnedItems } from './goRequest';
import type { Lines } from './joinLines';

/** With the AWS SDK for Go v1. */
export const goV1: CodeTemplate = context =>
  goProgram(context, { imports: imports(context), fetchFunction: fetchFunction(context), skipsConfigFile: true });

function imports({ types, example, errorHandling }: CodeTemplateContext): Lines {
  // Go refuses to compile an unused import, so `fmt` comes in only for what uses it: fmt.Errorf
  // after decoding, fmt.Println in main, or fmt.Printf for a failed request.
  return [
    (types || example || errorHandling) && ['\t"fmt"', ''],
    '\t"github.com/aws/aws-sdk-go/aws"',
    '\t"github.com/aws/aws-sdk-go/aws/session"',
    '\t"github.com/aws/aws-sdk-go/service/dynamodb"',
    types && '\t"github.com/aws/aws-sdk-go/service/dynamodb/dynamodbattribute"',
  ];
}

function fetchFunction(context: CodeTemplateContext): Lines {
  const { method, methodName, region, endpoint, types, errorHandling } = context;
  return [
    `func ${method}(limit int64) (${types ? '[]SorvantaGeneratedType' : `*dynamodb.${methodName}Output`}, error) {`,
    '\tsess, err := session.NewSession(&aws.Config{',
    `\t\tRegion: aws.String(${region}),`,
    endpoint && `\t\tEndpoint: aws.String(${endpoint}),`,
    '\t})',
    '\tif err != nil {',
    '\t\treturn nil, err',
    '\t}',
    '\tsvc := dynamodb.New(sess)',
    `\toutput, err := svc.${methodName}(&dynamodb.${methodName}Input{`,
    requestFields(context, {
      nameType: '*string',
      // The map holds `*string` here, so a literal such as "id" becomes aws.String("id").
      name: literal => `aws.String(${literal})`,
      valueType: '*dynamodb.AttributeValue',
      limit: 'aws.Int64(limit)',
    }),
    '\t})',
    '\tif err != nil {',
    errorHandling && '\t\tfmt.Printf("Error while fetching items from DynamoDB: %v\\n", err)',
    '\t\treturn nil, err',
    '\t}',
    returnedItems(context, [
      '\terr = dynamodbattribute.UnmarshalListOfMaps(output.Items, &items)',
      '\tif err != nil {',
    ]),
    '}',
  ];
}
